import { HOUSEHOLD_ID, people } from '@orvelle/service-standin/people.ts';
import { signIn } from '@orvelle/service-standin/test-client.ts';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { chatButton, log, say } from '../chat/chat-page.ts';
import { button, card, menuItem, start, toasts } from '../harness/controls.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';

async function expectOwnBooks(page: Page) {
  await expect.poll(() => page.getByLabel('Workspace name').inputValue()).toBe('Personal');
  expect(await toasts(page, 'another window').count()).toBe(0);
}

it('invites somebody to the household', async () => {
  const { page, goTo } = await start('nora');
  const dialog = page.getByRole('dialog');
  goTo('/settings/organization');
  await button(page, 'Invite').click();
  await dialog.getByLabel('Email address').and(page.locator(':focus')).waitFor();
  await page.keyboard.type('emil');
  await page.keyboard.press('Enter');
  await page.keyboard.type('@sandberg.example');
  await dialog.getByLabel('Role').click();
  await page.getByRole('option', { name: 'Editor' }).click();
  await lookAt(page, 'settings/invite');
  await button(page, 'Send invitation').dblclick();
  await card(page, 'Pending invitations').getByText('Editor - expires').waitFor();
  await lookAtBothSizes(page, 'settings/workspace');
});

it('accepts an invitation through the assistant, and leaves again', async () => {
  const invitation = { email: people.emil.email, role: 'admin' };
  const { page, goTo } = await start('emil', {
    prepare: async ({ service }) =>
      (await signIn(service)).post('/auth/organization/invite-member', invitation),
  });
  await page.getByRole('link', { name: 'Chat' }).click();
  await say(page, 'Accept the invitation');
  await chatButton(page, 'Approve').dblclick();
  await log(page).getByText('You have joined Lindqvist household').waitFor();
  await button(page, /^Personal/).click();
  await menuItem(page, 'Lindqvist household').click();
  goTo('/settings/organization');
  await page.getByText('Emil Sandberg (you)').waitFor();
  await lookAt(page, 'settings/workspace-guest');
  await button(page, 'Leave workspace').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Leave workspace' }).click();
  await expectOwnBooks(page);
});

it('shows the owner who has left, and deletes the household', async () => {
  const { page } = await start('nora', {
    prepare: async ({ service }) =>
      (await signIn(service, 'jonas')).post('/auth/organization/leave', { organizationId: HOUSEHOLD_ID }),
  });
  await page.getByRole('link', { name: 'Settings' }).click();
  await page.getByRole('link', { name: 'Activity' }).click();
  await page
    .getByRole('row', { name: /member - left Jonas Lindqvist/ })
    .first()
    .waitFor();
  await lookAtBothSizes(page, 'settings/activity');

  await page.getByRole('link', { name: 'Overview' }).click();
  await button(page, 'Delete workspace').click();
  await page.getByRole('dialog').getByRole('textbox').and(page.locator(':focus')).waitFor();
  await page.keyboard.type('Lindqvist household');
  await lookAt(page, 'settings/delete');
  await page.keyboard.press('Enter');
  await toasts(page, 'Workspace deleted').waitFor();
  await expectOwnBooks(page);
});
