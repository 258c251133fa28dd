import type { Page } from 'playwright-core';
import { beforeAll, expect, it, onTestFinished } from 'vitest';
import { button, signInAs, signOut, start, toasts } from '../harness/controls.ts';
import { launch } from '../harness/launch.ts';
import { setStage } from '../harness/launch-signed-in.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';
import { buildWithProjects } from './build-with-projects.ts';

let main: string;
beforeAll(async () => {
  main = await buildWithProjects();
}, 300_000);

const row = (page: Page, name: string) => page.getByRole('menuitem', { name });
const storedKeys = (page: Page) =>
  page.evaluate(() => Object.keys(localStorage).filter((key) => key.includes('project')));

async function startWithProjects() {
  const stage = await setStage('nora');
  onTestFinished(stage.close);
  await stage.client.post('/projects', { name: 'Town house' });
  await stage.client.post('/projects', { name: 'Cabin' });
  const { page, close } = await launch({ ...stage, main });
  onTestFinished(async () => void (await close()));
  await button(page, 'Town house Lindqvist household').click();
  return { ...stage, page };
}

it('as shipped, asks for no projects and stores none', async () => {
  const requests: string[] = [];
  const { page } = await start('nora', { log: (line) => requests.push(line) });
  await button(page, 'Lindqvist household').waitFor();
  expect(await storedKeys(page)).toEqual([]);
  await signOut(page, 'Nora Lindqvist');
  expect(requests.join()).toContain('/auth/sign-out');
  expect(requests.join()).not.toContain('/projects');
});

it('moves between workspaces in one open menu, whatever order their projects arrive in', async () => {
  const { page, control, client } = await startWithProjects();
  await lookAtBothSizes(page, 'session/fused-projects');
  await row(page, 'Lindqvist household').click();
  await lookAt(page, 'session/fused-workspaces');

  // The menu asks for them, and so does the list of projects in which automations may run.
  await control.fault({ path: '/projects', effect: 'hold', times: 2 });
  await row(page, 'Personal').click();
  await expect.poll(async () => (await control.state()).heldAnswers).toBe(2);
  await page.getByRole('menu').locator('[data-slot=switcher-placeholder]').waitFor();

  const focused = (name: string) => row(page, name).and(page.locator(':focus[data-highlighted]')).waitFor();
  for (const [key, name] of [
    ['ArrowRight', 'Projects'],
    ['ArrowDown', 'Personal'],
    ['ArrowDown', 'Lindqvist household'],
  ] as const) {
    await page.keyboard.press(key);
    await focused(name);
  }
  await page.keyboard.press('Enter');
  await row(page, 'Cabin').waitFor();
  await focused('Lindqvist household');

  await control.order('release-answers');
  await client.post('/projects', { name: 'Made elsewhere' });
  await row(page, 'Made elsewhere').click();
  await button(page, 'Made elsewhere Lindqvist household').waitFor();
  expect(await toasts(page, 'another window').count()).toBe(0);
});

it('keeps the chosen project through a restart without its list, and forgets it at a sign-out', async () => {
  const { page, control, service } = await startWithProjects();
  await row(page, 'Cabin').click();
  await control.fault({ path: '/projects', effect: 'disconnect', times: 'always' });
  await page.reload();
  await button(page, 'Cabin Lindqvist household').waitFor();
  await control.order('clear-faults');

  await signOut(page, 'Nora Lindqvist');
  await expect.poll(() => storedKeys(page)).toEqual([]);
  await signInAs(page, service, 'nora');
  await button(page, 'Town house Lindqvist household').waitFor();
});

it('stays up when the list of workspaces can’t be read again, and then enters the new one', async () => {
  const { page, control } = await startWithProjects();
  const frame = await page.locator('[data-slot="sidebar-inset"]').elementHandle();
  await row(page, 'Lindqvist household').click();
  await row(page, 'Create workspace').click();
  await control.fault({ path: '/auth/organization/list', effect: 'refuse', status: 500, times: 2 });
  await page.getByLabel('Workspace name').fill('Alma');
  await page.keyboard.press('Enter');
  await button(page, 'My project Alma').waitFor();
  expect(await frame?.evaluate((element) => element.isConnected)).toBe(true);
});
