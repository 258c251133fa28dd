import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { button, menuItem, start, toasts } from '../harness/controls.ts';
import { lookAt, lookAtBothSizes, takePicture } from '../harness/look.ts';

async function openTab(page: Page, name: string) {
  await page.locator('[data-slot=section-tabs]').getByRole('link', { name }).click();
  await page.locator('[aria-current=page]', { hasText: name }).waitFor();
  await page.locator('tbody tr').nth(1).waitFor();
}

async function openUsers() {
  const application = await start('olga');
  application.goTo('/admin/users');
  await application.page.getByText('Nora Lindqvist').waitFor();
  return application;
}

it('keeps the sheet under its dialogs, and sends no balance that the field could not read', async () => {
  const { page } = await openUsers();
  const sheet = page.locator('[data-slot=sheet-content]');
  const dialog = page.getByRole('dialog', { name: 'Edit Credits' });
  const edit = button(page, 'Edit Credits');
  async function openDialog() {
    await edit.click();
    await dialog.getByLabel('New Credits').and(page.locator(':focus')).waitFor();
  }

  await page.getByText('Nora Lindqvist').click();
  await sheet.getByText('Net worth (USD)').waitFor();
  await lookAtBothSizes(page, 'admin/user-sheet');

  for (const dismiss of [() => page.keyboard.press('Escape'), () => page.mouse.click(100, 400)]) {
    await openDialog();
    await dismiss();
    await dialog.waitFor({ state: 'detached' });
    await edit.and(page.locator(':focus')).waitFor();
  }

  await openDialog();
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type('12e');
  await page.keyboard.press('Enter');
  await takePicture(page, 'admin/edit-credits');
  expect(await toasts(page).count()).toBe(0);
  await page.keyboard.press('Backspace');
  await page.keyboard.press('Enter');
  await sheet.getByText('$12.00', { exact: true }).waitFor();

  await dialog.waitFor({ state: 'detached' });
  await openDialog();
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.press('Backspace');
  await page.keyboard.press('Enter');
  await sheet.getByRole('region', { name: 'Billing' }).getByText('$0.00').waitFor();

  await dialog.waitFor({ state: 'detached' });
  await page.keyboard.press('Escape');
  await sheet.waitFor({ state: 'detached' });
});

it('shows every list with all its columns in the first window', async () => {
  const { page } = await openUsers();
  await page
    .getByRole('row', { name: /Theo Marsh/ })
    .getByRole('button', { name: 'Actions' })
    .click();
  await menuItem(page, 'Ban User').click();
  await page.getByLabel('Ban Reason').and(page.locator(':focus')).waitFor();
  await lookAt(page, 'admin/ban');
  await page.keyboard.press('Enter');
  await page.getByText('Banned', { exact: true }).waitFor();

  for (const name of ['Users', 'Workspaces', 'Audit Logs', 'Billing Logs', 'API Keys']) {
    await openTab(page, name);
    await (name === 'Users' ? lookAtBothSizes : lookAt)(
      page,
      `admin/${name.toLowerCase().replace(' ', '-')}`,
    );
    const overflow = await page
      .locator('[data-slot=table-container]')
      .evaluate((box) => box.scrollWidth - box.clientWidth);
    expect([name, overflow]).toEqual([name, 0]);
  }
});
