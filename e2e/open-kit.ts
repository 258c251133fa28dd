import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromiumProgram } from '@orvelle/electron-standin/browser/find-chromium.mjs';
import { chromium } from 'playwright-core';
import { build, type InlineConfig, preview } from 'vite';

export type Kit = Awaited<ReturnType<typeof openKit>>;

/** Serves a build of the kit page: the development server reloads the page whenever it meets a new library. */
export async function openKit() {
  const outDir = mkdtempSync(join(tmpdir(), 'orvelle-kit-'));
  const config: InlineConfig = {
    configFile: join(import.meta.dirname, '../kit/vite.config.ts'),
    logLevel: 'error',
    build: { outDir, minify: false },
    preview: { host: '127.0.0.1', port: 0 },
  };
  await build(config);
  const server = await preview(config);
  const browser = await chromium.launch({ executablePath: chromiumProgram() });
  const page = await browser.newPage();

  /** What the page complained of; React's warnings are among it. */
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.message));
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));

  return {
    page,
    errors,
    /** Loads a section afresh, by the name of its file. */
    async show(section: string, viewport = { width: 1280, height: 820 }) {
      await page.goto('about:blank');
      await page.setViewportSize(viewport);
      await page.goto(`${server.resolvedUrls?.local[0]}#${section}`);
      await page.getByRole('heading', { level: 1 }).waitFor();
    },
    async close() {
      await browser.close();
      await server.close();
      rmSync(outDir, { recursive: true, force: true });
    },
  };
}
