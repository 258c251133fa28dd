import axe from 'axe-core';
import type { Page } from 'playwright-core';

/** What axe holds to be serious or critical on the page as it stands, one line for each element. */
export async function seriousFindings(page: Page): Promise<string[]> {
  // Evaluated through the debugger, which the page's content policy does not bind; a script tag would be refused.
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  const { violations } = await page.evaluate(() =>
    (window as unknown as { axe: typeof axe }).axe.run(
      // An open menu's hidden guards take the focus only to hand it on.
      { exclude: '[data-base-ui-focus-guard]' },
      { resultTypes: ['violations'], preload: false },
    ),
  );
  return violations
    .filter(({ impact }) => impact === 'serious' || impact === 'critical')
    .flatMap(({ id, nodes }) => nodes.map((node) => `${id}: ${node.html}\n${node.failureSummary}`));
}
