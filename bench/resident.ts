import { execFileSync } from 'node:child_process';
import type { SignedIn } from '../e2e/harness/launch-signed-in.ts';

/** What the system counts for a process, in MB. */
export const residentMb = (pid: number) =>
  Number(execFileSync('ps', ['-o', 'rss=', '-p', String(pid)])) / 1000;

/** That of the window's page, once nothing is left to collect. The browser's own small pages don't count. */
export async function residentPageMb({ page, browser }: Pick<SignedIn, 'page' | 'browser'>) {
  await page.requestGC();
  const { processInfo } = await (await browser.newBrowserCDPSession()).send('SystemInfo.getProcessInfo');
  return Math.max(...processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => residentMb(id)));
}
