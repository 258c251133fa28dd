import type { TestClient } from '@orvelle/service-standin/test-client.ts';
import { expect, it } from 'vitest';
import { button, toasts, tryAgain } from '../harness/controls.ts';
import { lookAt } from '../harness/look.ts';
import { openSecurity, PASSWORD, signInByPassword } from './security-page.ts';

const AGENTS = [
  'Mozilla/5.0 (iPhone; CPU iPhone OS 18_1 like Mac OS X) Version/18.1 Mobile/15E148 Safari/604.1',
  'Mozilla/5.0 (iPad; CPU OS 17_6 like Mac OS X) CriOS/131.0 Safari/604.1',
  'Mozilla/5.0 (Windows NT 10.0; Win64; x64; rv:133.0) Gecko/20100101 Firefox/133.0',
];

const statusesOf = (devices: TestClient[]) =>
  Promise.all(devices.map(async (device) => (await device.get('/geo')).status));

it('signs out one device and then all others, and keeps their rows until the service has agreed', async () => {
  const others: TestClient[] = [];
  const { page, control, client, devices, rows, dialog } = await openSecurity({
    async prepare({ service }) {
      for (const agent of AGENTS) others.push(await signInByPassword(service, PASSWORD, agent));
    },
  });
  const signOutOf = (text: string) => rows.filter({ hasText: text }).getByRole('button');
  await rows.getByText('This device').waitFor();
  expect(await rows.count()).toBe(4);
  expect(await signOutOf('This device').count()).toBe(0);
  for (const [width, height] of [
    [800, 560],
    [1280, 820],
  ] as const) {
    await page.setViewportSize({ width, height });
    await rows.last().scrollIntoViewIfNeeded();
    await lookAt(page, `security/devices-${width}`);
  }

  await control.fault({
    path: '/auth/revoke-session',
    effect: 'refuse',
    status: 400,
    body: { message: 'Not now' },
  });
  await signOutOf('Safari 18').click();
  await toasts(page, 'Not now').waitFor();
  await control.fault({ path: '/auth/revoke-session', effect: 'disconnect' });
  await signOutOf('Safari 18').press('Enter');
  await toasts(page, 'Could not sign out that device.').waitFor();
  await control.fault({ path: '/auth/revoke-session', effect: 'lose' });
  await signOutOf('Safari 18').press('Enter');
  await toasts(page, 'Device signed out').waitFor();
  await expect.poll(() => rows.count()).toBe(3);
  expect(await statusesOf(others)).toEqual([401, 200, 200]);

  // The mouse moves away, since a toast stays for as long as the pointer is on it.
  await page.mouse.move(0, 0);
  await toasts(page, 'Could not sign out that device.').waitFor({ state: 'detached' });
  await button(page, 'Sign out other devices').click();
  await dialog.waitFor();
  await lookAt(page, 'security/revoke-others');
  const confirm = dialog.getByRole('button', { name: 'Sign out other devices' });
  await control.fault({ path: '/auth/revoke-other-sessions', effect: 'disconnect' });
  await confirm.click();
  await toasts(page, 'Could not sign out that device.').waitFor();
  await control.fault({ path: '/auth/revoke-other-sessions', effect: 'lose' });
  await confirm.click();
  await toasts(page, 'Other devices signed out').waitFor();
  await expect.poll(() => rows.allInnerTexts()).toEqual([expect.stringContaining('This device')]);
  await rows.and(page.locator(':focus')).waitFor();
  expect(await devices.getByRole('button').count()).toBe(0);
  expect(await statusesOf([client, ...others])).toEqual([200, 401, 401, 401]);
});

it('tells a failed read, which can be tried again, from a sign-in that is too old for the list', async () => {
  const { page, control, service, devices } = await openSecurity({
    prepare: ({ control }) => control.fault({ path: '/auth/list-sessions', effect: 'cut', times: 'always' }),
  });
  await devices.getByRole('alert').getByText('Could not load your devices.').scrollIntoViewIfNeeded();
  await lookAt(page, 'security/devices-failed');

  // The button is gone while the list is read, and has the focus again when that has failed too.
  const pressed = await button(page, 'Try again').elementHandle();
  await pressed?.press('Enter');
  await pressed?.waitForElementState('hidden');
  await button(page, 'Try again').and(page.locator(':focus')).waitFor();

  service.database.sqlite.prepare('UPDATE session SET createdAt = ?').run(new Date(0).toISOString());
  await tryAgain(page, () => control.order('clear-faults'));
  await devices.getByText('For your safety, this list needs a recent sign-in.').waitFor();
  await devices.getByRole('heading').and(page.locator(':focus')).waitFor();
  expect(await devices.getByRole('alert').or(devices.getByRole('button')).count()).toBe(0);
});
