import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromiumProgram } from '@orvelle/electron-standin/browser/find-chromium.mjs';
import { chromium } from 'playwright-core';
import { build, type InlineConfig, preview } from 'vite';
import { UNTIL_MS } from './attach.ts';

/** Builds a page that needs no host, serves it at `url`, and starts a Chromium with an empty tab. */
export async function openBuiltPage(source: InlineConfig) {
  const outDir = mkdtempSync(join(tmpdir(), 'orvelle-page-'));
  const config: InlineConfig = {
    ...source,
    logLevel: 'error',
    build: { outDir, minify: false },
    preview: { host: '127.0.0.1', port: 0 },
  };
  await build(config);
  const server = await preview(config);
  const browser = await chromium.launch({ executablePath: chromiumProgram() });
  const page = await browser.newPage();
  page.setDefaultTimeout(UNTIL_MS);

  return {
    page,
    url: server.resolvedUrls!.local[0]!,
    async close() {
      await browser.close();
      await server.close();
      rmSync(outDir, { recursive: true, force: true });
    },
  };
}
