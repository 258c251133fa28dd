import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect, it, onTestFinished } from 'vitest';
import { listen } from '../harness/accessibility.ts';
import { menuItem, routeOf, start } from '../harness/controls.ts';
import { launch } from '../harness/launch.ts';
import { keychainFile, setStage } from '../harness/launch-signed-in.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';
import { ENTRIES, litEntries, sidebarOf } from './frame.ts';

async function startInHousehold(...person: Parameters<typeof start>) {
  const app = await start(...person);
  await switcher(app.page, 'Lindqvist household').waitFor();
  return app;
}

const switcher = (page: Page, name: string) => sidebarOf(page).getByRole('button', { name, exact: true });
const sidebarWidth = async (page: Page) => Math.ceil((await sidebarOf(page).boundingBox())?.width ?? 0) + 1;

const focusedName = (page: Page) =>
  page.evaluate(() => {
    const { activeElement: focused } = document;
    return (
      focused?.ariaLabel ??
      [...(focused?.querySelectorAll('span:not([aria-hidden], [aria-hidden] *)') ?? [])][0]?.textContent ??
      focused?.textContent
    );
  });

it('switches workspace as its own act, and says so when the service refuses', async () => {
  const { page, control, client } = await startInHousehold('maja');
  const choose = async (from: string, to: string) => {
    await switcher(page, from).click();
    await menuItem(page, to).click();
    await page.getByRole('menu').waitFor({ state: 'detached' });
  };

  await switcher(page, 'Lindqvist household').click();
  await menuItem(page, 'Ahlberg Revision Owner').waitFor();
  expect(await page.getByRole('menu').locator('[aria-current]').innerText()).toMatch(
    /Lindqvist household\s+Viewer/,
  );
  await lookAtBothSizes(page, 'shell/workspaces');
  await page.keyboard.press('Escape');

  const failure = page.getByText('Could not switch to Ahlberg Revision');
  await control.fault({ path: '/auth/organization/set-active', effect: 'refuse', status: 403 });
  // After the refusal, the window sets the session back to its workspace. This fault is for that request, so
  // that it does not meet the next one.
  await control.fault({ path: '/auth/organization/set-active', effect: 'hold' });
  await choose('Lindqvist household', 'Ahlberg Revision');
  await failure.waitFor();
  await expect.poll(async () => (await control.state()).heldAnswers).toBe(1);
  await control.order('release-answers');

  // The service has switched the workspace and the window hasn't yet, so what the window reads is refused.
  await control.fault({ path: '/auth/organization/set-active', effect: 'hold' });
  await choose('Lindqvist household', 'Ahlberg Revision');
  await expect.poll(async () => (await control.state()).heldAnswers).toBe(1);
  await sidebarOf(page).getByRole('link', { name: 'Holdings' }).click();
  await page.getByRole('main').getByRole('alert').waitFor();
  await control.order('release-answers');

  await switcher(page, 'Ahlberg Revision').waitFor();
  expect(await page.getByText('in another window').count()).toBe(0);
  await failure.waitFor({ state: 'detached' });
  expect(await routeOf(page)).toBe('/holdings');
  expect((await client.get('/auth/organization/get-full-organization')).body).toMatchObject({
    name: 'Ahlberg Revision',
  });
});

it('is worked by the keyboard alone, down to signing out', async () => {
  const { page, client, dataFolder } = await startInHousehold();
  const press = async (key: string) => {
    await page.keyboard.press(key);
    return focusedName(page);
  };
  async function tabTo(name: string) {
    const passed = [];
    while (passed.length < 20 && !passed.at(-1)?.includes(name)) passed.push(await press('Tab'));
    expect(passed.at(-1)).toContain(name);
    return passed;
  }

  expect(await tabTo('Lindqvist household')).toEqual(['Toggle Sidebar', 'Lindqvist household']);
  await press('Enter');
  await expect.poll(() => focusedName(page)).toBe('Personal');
  await press('Escape');
  await expect.poll(() => focusedName(page)).toBe('Lindqvist household');
  await page.getByRole('menu').waitFor({ state: 'detached' });

  expect(await tabTo('Settings')).toEqual(ENTRIES);
  const heard = await listen(page);
  await press('Enter');
  await expect.poll(heard).toEqual(['Settings']);

  await tabTo('Toggle theme');
  expect([await press('Space'), await press('Enter')]).toEqual(['Toggle theme: Light', 'Toggle theme: Dark']);
  expect(await page.locator('html.dark').count()).toBe(1);

  await tabTo('Nora Lindqvist');
  await press('Enter');
  await expect.poll(() => focusedName(page)).toBe('Account');
  await lookAtBothSizes(page, 'shell/account');
  await press('Enter');
  await expect.poll(() => routeOf(page)).toBe('/settings/profile');
  await page.getByRole('menu').waitFor({ state: 'detached' });
  await expect.poll(() => focusedName(page)).toContain('Nora Lindqvist');
  await expect.poll(heard).toContain('Profile');

  await press('Enter');
  await expect.poll(() => focusedName(page)).toBe('Account');
  await press('End');
  await expect.poll(() => focusedName(page)).toBe('Sign out');
  await press('Enter');
  await sidebarOf(page).waitFor({ state: 'detached' });
  expect((await client.get('/wealth/settings')).status).toBe(401);
  expect(readFileSync(keychainFile(dataFolder), 'utf8')).not.toContain(client.bearer);
});

it('marks an entry in the frame after its click', async () => {
  const { page } = await startInHousehold();
  const holdings = sidebarOf(page).getByRole('link', { name: 'Holdings' });
  const markInNextFrame = await holdings.evaluate(async (link: HTMLElement) => {
    link.click();
    await new Promise(requestAnimationFrame);
    return link.ariaCurrent;
  });
  expect(markInNextFrame).toBe('page');
  expect(await litEntries(page)).toEqual(['Holdings']);
});

it('withdraws Spending where the service has closed it, and signs out a session that has ended', async () => {
  const { page, control } = await startInHousehold('nora', {
    prepare: ({ control }) => control.fault({ path: '/wealth/banks', effect: 'refuse', status: 404 }),
  });
  await sidebarOf(page).getByRole('link', { name: 'Spending' }).waitFor({ state: 'detached' });

  await control.order('end-sessions', { person: 'nora' });
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.getByText('Your session has ended').waitFor();
});

it('folds to a rail at Ctrl+B, and starts folded the next time', async () => {
  const stage = await setStage();
  onTestFinished(stage.close);
  async function run(visit: (page: Page) => Promise<void>) {
    const app = await launch(stage);
    try {
      await switcher(app.page, 'Lindqvist household').waitFor();
      await visit(app.page);
    } finally {
      await app.close();
    }
  }

  await run(async (page) => {
    expect(await sidebarWidth(page)).toBe(256);
    await page.keyboard.press('Control+b');
    await expect.poll(() => sidebarWidth(page)).toBe(48);
    await sidebarOf(page).getByRole('link', { name: 'Social' }).click();
    await lookAt(page, 'shell/rail');
  });
  await run(async (page) => {
    expect(await sidebarWidth(page)).toBe(48);
    await page.getByRole('button', { name: 'Toggle Sidebar' }).click();
    await expect.poll(() => sidebarWidth(page)).toBe(256);
  });
});

it('stays within reach when zoom leaves no room for it', async () => {
  const { page } = await startInHousehold();
  await page.setViewportSize({ width: 640, height: 410 });
  await sidebarOf(page).waitFor({ state: 'detached' });
  await lookAt(page, 'shell/zoomed');

  await page.getByRole('button', { name: 'Toggle Sidebar' }).click();
  await lookAt(page, 'shell/zoomed-sidebar');
  await sidebarOf(page).getByRole('link', { name: 'Holdings' }).click();
  await sidebarOf(page).waitFor({ state: 'detached' });
  await page.getByRole('heading', { name: 'Holdings' }).waitFor();

  // At a zoom of 200 %, the smallest window has this size.
  await page.setViewportSize({ width: 400, height: 280 });
  await page.getByRole('button', { name: 'Toggle Sidebar' }).click();
  await sidebarOf(page).getByRole('link', { name: 'Investments' }).click();
  await expect.poll(() => routeOf(page)).toBe('/investments');
});
