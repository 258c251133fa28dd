import { createReadStream, createWriteStream, existsSync, globSync } from 'node:fs';
import { join } from 'node:path';
import { pipeline } from 'node:stream/promises';
import { createBrotliDecompress } from 'node:zlib';
import type { DesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';

export const PLATFORM = `${process.platform}-${process.arch}`;
const EXE = process.platform === 'win32' ? '.exe' : '';
const opencodePlatform = `opencode-${PLATFORM.replace('win32', 'windows')}`;

interface CliPackage {
  /** The package that people install. It only lists those for each platform, as optional dependencies. */
  main: string;
  /** The package that holds the program for this machine. */
  platform: string;
  /** A pattern for the program's path in that package. */
  program: string;
}

export const CLI_PACKAGES: Record<DesktopCliId, CliPackage> = {
  'claude-code': {
    main: '@anthropic-ai/claude-code',
    platform: `@anthropic-ai/claude-code-${PLATFORM}`,
    program: `claude${EXE}`,
  },
  codex: {
    main: '@openai/codex',
    platform: `@openai/codex-${PLATFORM}`,
    program: `vendor/*/bin/codex${EXE}`,
  },
  grok: { main: '@xai-official/grok', platform: `@xai-official/grok-${PLATFORM}`, program: `bin/grok${EXE}` },
  opencode: {
    main: 'opencode-ai',
    // The usual build for x64 crashes on a processor without AVX2.
    // See https://github.com/anomalyco/opencode/issues/12553.
    platform: process.arch === 'x64' ? `${opencodePlatform}-baseline` : opencodePlatform,
    program: `bin/opencode${EXE}`,
  },
};

/** The program in an unpacked platform package. */
export function programIn(id: DesktopCliId, folder: string): string | undefined {
  const [found] = globSync(CLI_PACKAGES[id].program, { cwd: folder });
  return found && join(folder, found);
}

/**
 * Some packages hold their program compressed, and expand it in an install script. Since
 * no script is run here, this does the same.
 */
export async function expandProgram(id: DesktopCliId, folder: string) {
  const path = join(folder, CLI_PACKAGES[id].program);
  if (!existsSync(`${path}.br`)) return;
  await pipeline(
    createReadStream(`${path}.br`),
    createBrotliDecompress(),
    createWriteStream(path, { mode: 0o755 }),
  );
}
