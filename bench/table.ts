import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { chromiumProgram } from '@orvelle/electron-standin/browser/find-chromium.mjs';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { chromium } from 'playwright-core';
import { build, type InlineConfig, preview } from 'vite';
import type { Benchmark } from './benchmark.ts';

/** Builds the page with both tables as the application is built, and opens it in Chromium. */
export async function openTableBenchmark() {
  const outDir = mkdtempSync(join(tmpdir(), 'orvelle-'));
  const config: InlineConfig = {
    configFile: false,
    root: join(import.meta.dirname, 'table-page'),
    plugins: [react(), tailwindcss()],
    logLevel: 'error',
    build: { outDir },
    preview: { port: 0 },
  };
  await build(config);
  const server = await preview(config);
  const browser = await chromium.launch({ executablePath: chromiumProgram() });
  const page = await browser.newPage({ viewport: { width: 1280, height: 820 } });
  await page.goto(server.resolvedUrls!.local[0]!);

  const measure = (table: 'kit' | 'plain') => () => page.evaluate<number>(`measureDrawMs('${table}')`);

  const benchmark: Benchmark = {
    name: 'A page of 100 rows',
    target: 2,
    runs: 40,
    subject: {
      name: 'in the table kit, with sort headers and pager',
      measureMs: measure('kit'),
    },
    reference: {
      name: 'as a plain table',
      measureMs: measure('plain'),
    },
  };

  return {
    benchmark,
    async close() {
      await browser.close();
      await server.close();
      rmSync(outDir, { recursive: true });
    },
  };
}
