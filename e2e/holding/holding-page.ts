import type { PersonId } from '@orvelle/service-standin/people.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import { card, menuItem, toasts } from '../harness/controls.ts';
import { launchSignedIn } from '../harness/launch-signed-in.ts';

export const shows = (place: Locator, text: string | RegExp) =>
  expect.poll(() => place.innerText()).toMatch(text);

export const hasFocus = (place: Locator) =>
  expect.poll(() => place.evaluate((element) => element === document.activeElement)).toBe(true);

export type HoldingPage = Awaited<ReturnType<typeof launchHoldingPage>>;

/** The running application, with functions that work the page of a holding. */
export async function launchHoldingPage(...options: [PersonId, Parameters<typeof launchSignedIn>[1]?]) {
  const app = await launchSignedIn(...options);
  const { page, client } = app;
  await page.setViewportSize({ width: 1280, height: 820 });
  await page.getByRole('link', { name: 'Holdings' }).first().waitFor();

  const stored = async (id: string) => (await client.get<HoldingDetail>(`/wealth/holdings/${id}`)).body;
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  const dialog = page.getByRole('dialog');
  const heading = (name: string) => page.getByRole('heading', { level: 1, name, exact: true });

  return {
    ...app,
    stored,
    button,
    card: (name: string) => card(page, name),
    dialog,
    heading,
    hero: page.locator('[data-slot=holding-hero]'),
    toast: (text: string | RegExp) => toasts(page, text).first().waitFor(),
    dialogCloses: () => dialog.waitFor({ state: 'detached' }),

    async open(id: string, query = '') {
      app.goTo(`/holdings/${id}${query}`);
      // The heading is found by its tag, since an open dialog hides the page's roles.
      await page.locator('h1', { hasText: (await stored(id)).name }).waitFor();
    },
    /** Changes the books as another device would. */
    async elsewhere<Body>(method: 'post' | 'patch', path: string, body: object = {}) {
      const answer = await client[method]<Body>(`/wealth${path}`, {
        idempotencyKey: crypto.randomUUID(),
        ...body,
      });
      expect(answer.status, JSON.stringify(answer.body)).toBeLessThan(300);
      return answer.body;
    },
    async editInline(trigger: string | RegExp, text: string) {
      await button(trigger).click();
      await dialog.getByRole('textbox').fill(text);
      await page.keyboard.press('Enter');
      await dialog.waitFor({ state: 'detached' });
    },
    async chooseFromMenu(name: string) {
      await button(/^More actions for/).click();
      await menuItem(page, name).click();
    },
    async select(label: string, option: string) {
      await page.getByRole('combobox', { name: label }).click();
      await page.getByRole('option', { name: option, exact: true }).click();
    },
  };
}
