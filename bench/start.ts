import { globSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import type { Page } from 'playwright-core';
import { launch } from '../e2e/harness/launch.ts';
import { setStage } from '../e2e/harness/launch-signed-in.ts';
import { settled } from '../e2e/harness/look.ts';
import { report } from './benchmark.ts';

const TARGET = 1.5;
const SCRIPT_TARGET_KB = 400;
/** How long Playwright stays away from the page. Every start is over by then. */
const UNWATCHED_MS = 3_000;
const ASSETS = join(import.meta.dirname, '../dist/renderer/assets');

const SIGN_IN = '[data-testid="login-signin"]';
const NET_WORTH = '[data-slot="net-worth"]';

/**
 * Measures how long a start takes. Only the first start of each kind has to make its data
 * folder, and the best one counts.
 */
export async function reportStart() {
  const stage = await setStage();
  const folders = mkdtempSync(join(tmpdir(), 'orvelle-'));
  const signedIn = { service: stage.service, dataFolder: stage.dataFolder };
  const signedOut = { service: stage.service, dataFolder: join(folders, 'signed-out') };
  const empty = {
    main: 'bench/empty-app/main.cjs',
    document: 'empty.html',
    dataFolder: join(folders, 'empty'),
  };
  const reference = {
    name: 'an empty page in the same shell',
    measureMs: async () => (await measureStart(empty, 'p')).firstMs,
  };

  await report({
    name: 'First drawn screen, signed out',
    target: TARGET,
    runs: 7,
    subject: { name: 'the sign-in', measureMs: async () => (await measureStart(signedOut, SIGN_IN)).firstMs },
    reference,
  });
  await report({
    name: 'First drawn screen, signed in',
    target: TARGET,
    runs: 7,
    subject: {
      name: 'the frame with its sidebar',
      measureMs: async () => (await measureStart(signedIn, NET_WORTH)).firstMs,
    },
    reference,
  });
  await report({
    name: 'First figures',
    runs: 7,
    subject: {
      name: 'the dashboard with its net worth',
      measureMs: async () => (await measureStart(signedIn, NET_WORTH)).largestMs,
    },
    reference,
  });
  reportScript('the sign-in', ['index']);
  reportScript('the dashboard, before its charts', ['index', 'dashboard']);

  await stage.close();
  rmSync(folders, { recursive: true, force: true });
}

/**
 * The time from the start of the process to the first paint of something that stays on screen, which
 * "Loading" does not, and to the paint of the largest part.
 */
async function measureStart(options: Parameters<typeof launch>[0], drawn: string) {
  const { page, startedAt, close } = await launch({ ...options, unwatchedMs: UNWATCHED_MS });
  await page.locator(drawn).first().waitFor();
  const paints = await lastingPaints(page);
  await close();
  return { firstMs: paints[0]! - startedAt, largestMs: paints.at(-1)! - startedAt };
}

async function lastingPaints(page: Page): Promise<number[]> {
  await settled(page);
  return page.evaluate(
    () =>
      new Promise<number[]>((resolve) => {
        new PerformanceObserver((list) => {
          const lasting = (list.getEntries() as LargestContentfulPaint[]).filter(({ element }) => element);
          if (lasting.length > 0) resolve(lasting.map(({ startTime }) => performance.timeOrigin + startTime));
        }).observe({ type: 'largest-contentful-paint', buffered: true });
      }),
  );
}

/** Prints the size of the named chunks and of all that they import before they can run. */
function reportScript(screen: string, chunks: string[]) {
  const files = new Set(chunks.map(fileOf));
  let bytes = 0;
  for (const file of files) {
    const code = readFileSync(join(ASSETS, file), 'utf8');
    bytes += gzipSync(code).length;
    for (const [, imported] of code.matchAll(/(?:from|import)"\.\/([^"]+\.js)"/g)) files.add(imported!);
  }
  const kb = Math.round(bytes / 1000);
  const verdict = `${kb < SCRIPT_TARGET_KB ? 'within' : 'OVER'} the target of ${SCRIPT_TARGET_KB}`;
  console.log(`Script of ${screen}: ${kb} KB compressed, in ${files.size} files (${verdict})`);
}

function fileOf(chunk: string): string {
  const [file, ...others] = globSync(`${chunk}-*.js`, { cwd: ASSETS });
  if (!file || others.length > 0) throw new Error(`The build holds no single chunk named ${chunk}`);
  return file;
}
