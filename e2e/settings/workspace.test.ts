import { people } from '@orvelle/service-standin/people.ts';
import { expect, it } from 'vitest';
import { chatButton, log, say } from '../chat/chat-page.ts';
import { button, card, menuItem, signInAs, signOut, start, toasts } from '../harness/controls.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';

it('brings somebody into the household, who accepts through the assistant, and ends it again', async () => {
  const { page, service, goTo } = await start('nora');
  const dialog = page.getByRole('dialog');
  goTo('/settings/organization');
  await button(page, 'Invite').click();
  await dialog.getByLabel('Email address').and(page.locator(':focus')).waitFor();
  await page.keyboard.type('emil');
  await page.keyboard.press('Enter');
  await page.keyboard.type('@sandberg.example');
  await dialog.getByLabel('Role').click();
  await page.getByRole('option', { name: 'Editor' }).click();
  await lookAtBothSizes(page, 'settings/invite');
  await button(page, 'Send invitation').dblclick();
  await card(page, 'Pending invitations').getByText('Editor - expires').waitFor();
  await lookAtBothSizes(page, 'settings/workspace');
  await button(page, 'Delete workspace').scrollIntoViewIfNeeded();
  await lookAt(page, 'settings/workspace-end');

  await signOut(page, people.nora.name);
  await signInAs(page, service, 'emil');
  await page.getByRole('link', { name: 'Chat' }).click();
  await say(page, 'Accept the invitation');
  await chatButton(page, 'Approve').click();
  await log(page).getByText('You have joined Lindqvist household').waitFor();
  await button(page, /^Personal/).click();
  await menuItem(page, 'Lindqvist household').click();
  goTo('/settings/organization');
  await page.getByText('Emil Sandberg (you)').waitFor();
  await lookAt(page, 'settings/workspace-guest');
  await button(page, 'Leave workspace').click();
  await lookAt(page, 'settings/leave');
  await dialog.getByRole('button', { name: 'Leave workspace' }).click();
  await expect.poll(() => page.getByLabel('Workspace name').inputValue()).toBe('Personal');
  expect(await toasts(page, 'another window').count()).toBe(0);

  await signOut(page, people.emil.name);
  await signInAs(page, service, 'nora');
  await page.getByRole('link', { name: 'Settings' }).click();
  await page.getByRole('link', { name: 'Activity' }).click();
  await page.getByRole('row', { name: /member - left Emil Sandberg/ }).waitFor();
  await lookAtBothSizes(page, 'settings/activity');

  await page.getByRole('link', { name: 'Overview' }).click();
  await button(page, 'Delete workspace').click();
  await dialog.getByRole('textbox').and(page.locator(':focus')).waitFor();
  await page.keyboard.type('Lindqvist household');
  await lookAtBothSizes(page, 'settings/delete');
  await page.keyboard.press('Enter');
  await toasts(page, 'Workspace deleted').waitFor();
  await expect.poll(() => page.getByLabel('Workspace name').inputValue()).toBe('Personal');
  expect(await toasts(page, 'another window').count()).toBe(0);
});
