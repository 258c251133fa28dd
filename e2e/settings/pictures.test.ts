import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { people } from '@orvelle/service-standin/people.ts';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { button, menuItem, start, toasts } from '../harness/controls.ts';
import type { SignedIn } from '../harness/launch-signed-in.ts';
import { lookAtBothSizes } from '../harness/look.ts';

const LIMIT_BYTES = 5 * 1024 * 1024;

async function choose({ page, dataFolder }: SignedIn, name: string, content: Buffer) {
  const path = join(dataFolder, name);
  writeFileSync(path, content);
  const chooser = page.waitForEvent('filechooser');
  await button(page, /^Upload image$/i).click();
  await (await chooser).setFiles(path);
}

/** A picture that is twice as wide as high. The square in its middle is green, and the rest is red. */
async function widePicture(page: Page) {
  const address = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 8000, height: 4000 });
    const context = canvas.getContext('2d')!;
    Object.assign(context, { fillStyle: 'red' }).fillRect(0, 0, 8000, 4000);
    Object.assign(context, { fillStyle: 'green' }).fillRect(2000, 0, 4000, 4000);
    return canvas.toDataURL('image/png');
  });
  return Buffer.from(address.split(',')[1]!, 'base64');
}

it('refuses what is too large, no picture or broken, and saves the middle of a photo at once', async () => {
  const application = await start('nora');
  const { page, goTo, control, client } = application;
  goTo('/settings/profile');
  const picture = await widePicture(page);
  await control.fault({
    path: '/auth/update-user',
    effect: 'refuse',
    status: 400,
    body: { message: 'Not today.' },
  });
  for (const [name, content, words] of [
    ['notes.txt', Buffer.alloc(LIMIT_BYTES + 1), 'File size exceeds 5MB limit'],
    ['drawing.svg', Buffer.from('<svg/>'), 'Invalid file type'],
    ['photo.png', Buffer.alloc(LIMIT_BYTES), 'Failed to upload file'],
    ['photo.png', picture, 'Not today.'],
  ] as const) {
    await choose(application, name, content);
    await page.locator('[data-slot=field-error]', { hasText: words }).waitFor();
  }

  await choose(application, 'photo.png', picture);
  await toasts(page, 'Profile picture updated').waitFor();
  const photo = page.locator('form').getByRole('img', { name: people.nora.name });
  const seen = await photo.evaluate(async (image: HTMLImageElement) => {
    await image.decode();
    const context = new OffscreenCanvas(256, 256).getContext('2d')!;
    context.drawImage(image, 0, 0);
    const redAt = (x: number) => context.getImageData(x, 128, 1, 1).data[0];
    return [image.naturalWidth, image.naturalHeight, redAt(2), redAt(253)];
  });
  expect(seen).toEqual([256, 256, 0, 0]);
  expect((await client.get('/auth/get-session')).body).toMatchObject({
    user: { image: await photo.getAttribute('src') },
  });
  await lookAtBothSizes(page, 'settings/profile');
});

it('keeps a logo for Save, and to the workspace it was uploaded for', async () => {
  const application = await start('nora');
  const { page, goTo, control, client } = application;
  goTo('/settings/organization');
  const picture = await widePicture(page);
  const logo = page.locator('form img');
  const logos = async () =>
    (await client.get<{ logo: string | null }[]>('/auth/organization/list')).body.filter(({ logo }) => logo);

  await control.fault({ path: '/storage/upload', effect: 'hold' });
  await choose(application, 'photo.png', picture);
  await expect.poll(async () => (await control.state()).heldAnswers).toBe(1);
  await button(page, /^Lindqvist household/).click();
  await menuItem(page, 'Personal').click();
  await expect.poll(() => page.getByLabel('Workspace name').inputValue()).toBe('Personal');
  await control.order('release-answers');
  await button(page, 'Save changes').click();
  await toasts(page, 'Workspace updated').waitFor();
  expect(await logo.count()).toBe(0);

  await choose(application, 'photo.png', picture);
  await logo.waitFor();
  expect(await logos()).toEqual([]);
  await button(page, 'Save changes').click();
  await expect.poll(logos).toMatchObject([{ name: 'Personal' }]);
  await page.locator('[data-slot=sidebar] img').waitFor();
});
