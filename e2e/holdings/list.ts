import { formatListMoney } from '@orvelle/app-core/wealth/holdings/list-money.ts';
import type { PortfolioSummary } from '@orvelle/wealth/wire/dashboard.ts';
import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import type { SignedIn } from '../harness/launch-signed-in.ts';

export type List = ReturnType<typeof listOf>;

/** The holdings screen of a running application, worked by the keyboard. */
export function listOf({ page, client }: SignedIn) {
  const rows = page.locator('[data-slot=holding-row]');
  const row = (name: string) => rows.filter({ has: page.getByRole('link', { name, exact: true }) });
  const total = (label: string) => page.locator(`dt:text-is("${label}") + dd`);
  const hasFocus = (control: Locator) => control.and(page.locator(':focus')).waitFor();

  /** Goes down an open menu or select with the arrow key, as far as the entry. */
  async function arrowTo(entry: Locator) {
    await hasFocus(page.locator('[role=menuitem], [role=option]'));
    await expect
      .poll(async () => {
        if (await entry.evaluate((element) => element === document.activeElement)) return true;
        await page.keyboard.press('ArrowDown');
      })
      .toBe(true);
  }

  return {
    rows,
    row,
    total,
    hasFocus,
    arrowTo,
    search: page.getByRole('searchbox', { name: 'Search name, account or ticker' }),
    chip: (name: string) => page.getByRole('button', { name: new RegExp(`^${name}( \\d+)?$`) }),
    open: () => page.getByRole('link', { name: 'Holdings', exact: true }).first().press('Enter'),
    lists: (names: string[]) => expect.poll(() => rows.getByRole('link').allInnerTexts()).toEqual(names),
    toast: (hasText: string) => page.locator('[data-sonner-toast]', { hasText }).first().waitFor(),

    async choose(name: string, entry: string) {
      await page.getByRole('button', { name: `More actions for ${name}` }).press('ArrowDown');
      await arrowTo(page.getByRole('menuitem', { name: entry }));
      await page.keyboard.press('Enter');
    },

    /** Opens an editor, and types over its text. */
    async type(trigger: Locator, text: string) {
      await trigger.press('Enter');
      await hasFocus(page.getByRole('dialog').getByRole('textbox'));
      await page.keyboard.type(text);
    },

    /** Compares the totals: the screen adds up its rows, and the service its ledger. */
    async agreesWithService() {
      const { body } = await client.get<PortfolioSummary>('/wealth/portfolio');
      const net = formatListMoney(body.netWorth.base, body.baseCurrency, { locale: 'en', dash: 'unknown' });
      await expect.poll(() => total('Net').innerText()).toBe(net);
    },
  };
}
