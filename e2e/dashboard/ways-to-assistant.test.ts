import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { composer } from '../chat/chat-page.ts';
import { button, card, menuItem, routeOf, start } from '../harness/controls.ts';
import { settled } from '../harness/look.ts';
import { NOW } from './dashboard-page.ts';

const link = (page: Page, name: string) => page.getByRole('link', { name, exact: true }).first();

/** Types into the chat once all has come to rest, since a closing menu may still take the focus back. */
async function typesOn(page: Page, draft: string) {
  await composer(page).waitFor();
  await page.getByRole('menu').waitFor({ state: 'detached' });
  await settled(page);
  await page.keyboard.type('So');
  await expect.poll(() => composer(page).inputValue()).toBe(`${draft}So`);
  await composer(page).clear();
}

it('leads from an empty book to the file picker, the assistant and an AI of one’s own', async () => {
  // The chat's models stay unread until after the press.
  const { page, control } = await start('emil', {
    prepare: ({ control }) => control.fault({ path: '/ai/*', effect: 'hold', times: 'always' }),
  });
  // The page counts the clicks on its file field, since the browser opens the file dialog only within seconds
  // of a press.
  const picker = await page.evaluateHandle(() => {
    const asked = { times: 0 };
    addEventListener('click', ({ target }) => {
      if (target instanceof HTMLInputElement && target.type === 'file') asked.times++;
    });
    return asked;
  });
  page.on('filechooser', () => {}); // with a listener, no real dialog opens
  await button(page, 'Add a screenshot').click();
  await composer(page).waitFor();
  await control.order('clear-faults');
  await expect.poll(() => picker.evaluate(({ times }) => times)).toBe(1);

  await link(page, 'Dashboard').click();
  await button(page, 'Use the built-in assistant').click();
  await typesOn(page, '');
  await link(page, 'Investments').click();
  await button(page, 'Add holding').click();
  await typesOn(page, '');
  await link(page, 'Holdings').click();
  await link(page, 'Connect your AI').click();
  await expect.poll(() => routeOf(page)).toBe('/settings/mcp');
});

it('starts a sentence about an account or a holding in the chat, and leaves the caret behind it', async () => {
  const { page } = await start('nora', { now: NOW });
  await card(page, 'Needs you').getByRole('button', { name: 'Update' }).click();
  await typesOn(page, 'Here is my latest Hafenbank screenshot.');

  await link(page, 'Holdings').click();
  const name = await page.locator('[data-slot=holding-row] a').first().innerText();
  const ask = async () => {
    await button(page, `More actions for ${name}`).click();
    await menuItem(page, 'Ask in chat').click();
    await typesOn(page, `About my ${name}: `);
  };
  await ask();
  await link(page, name).click();
  await card(page, 'Facts').waitFor();
  await ask();
});
