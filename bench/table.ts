import { join } from 'node:path';
import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { openBuiltPage } from '../e2e/harness/open-built-page.ts';
import type { Benchmark } from './benchmark.ts';

/** Opens a production build of the page that draws both tables. */
export async function openTableBenchmark() {
  const { page, url, close } = await openBuiltPage({
    configFile: false,
    root: join(import.meta.dirname, 'table-page'),
    plugins: [react(), tailwindcss()],
  });
  await page.goto(url);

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

  return { benchmark, close };
}
