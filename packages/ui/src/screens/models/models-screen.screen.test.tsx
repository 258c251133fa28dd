import {
  notifyProvidersChanged,
  onDefaultModelChanged,
  readSlotEffort,
} from '@orvelle/app-core/chat/prefs/page-chat-prefs.ts';
import { startFakeVendor } from '@orvelle/service-standin/assistant/fake-vendor.ts';
import { screen, waitFor, within } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { openScreen, toasts } from '../../../../../screen-tests/open-screen.tsx';

const VENDOR = 'OpenAI-compatible';
const BUILD_DEFAULT = expect.stringMatching(/^platform::/);

async function openModels({ hasKey = true, ...options }: { hasKey?: boolean; as?: 'jonas' } = {}) {
  const vendor = await startFakeVendor();
  onTestFinished(vendor.close);
  const app = await openScreen('/settings/models', {
    ...options,
    prepare: ({ client }) => hasKey && client.put('/ai/keys', vendor.connection),
  });
  await app.main.findByRole('listitem', { name: 'Orvelle Assistant' });
  const press = async (name: string, where: Pick<typeof screen, 'findByRole'> = screen) =>
    app.user.click(await where.findByRole('button', { name }));

  return {
    ...app,
    vendor,
    press,
    async choose(item: string) {
      await press(VENDOR);
      await app.user.click(await screen.findByRole('menuitem', { name: item }));
    },
    async pickVendorModel(slot: string, level: string) {
      await press('Change', section(slot));
      await press(VENDOR, await dialog());
      await screen.findByRole('button', { name: 'fake-model', pressed: true });
      await app.user.click(screen.getByRole('radio', { name: level }));
      await press('Use model');
      await untilClosed();
    },
  };
}

const dialog = async () => within(await screen.findByRole('dialog'));
const section = (name: string) => within(screen.getByRole('region', { name }));
const untilClosed = () => waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
const untilToast = (text: string) => waitFor(() => expect(toasts()).toContain(text));
const stored = (slot: string) => [localStorage.getItem(`chat_model_${slot}`), readSlotEffort(slot)];

it('keeps a typed key through a failed save, in no cache, and never shows it again', async () => {
  const { user, press, choose, vendor, control, main, queryClient } = await openModels({ hasKey: false });
  const { key, baseUrl } = vendor.connection;
  await press('Add provider');
  await user.type(screen.getByRole('searchbox', { name: 'Search providers' }), 'COMPAT');
  await press('Connect');
  await user.type(await screen.findByLabelText('API key'), ` ${key} {Enter}`);
  const form = within(screen.getByRole('dialog', { name: VENDOR }));
  expect(form.getByRole<HTMLButtonElement>('button', { name: 'Connect' }).disabled).toBe(true);

  await user.type(form.getByLabelText('Base URL'), 'localhost:1234/v1{Enter}');
  await form.findByText('The address must begin with http:// or https://.');
  await user.clear(form.getByLabelText('Base URL'));
  await user.type(form.getByLabelText('Base URL'), 'https://me:secret@host.example/v1{Enter}');
  await form.findByText(/^The address can hold no password/);
  await user.clear(form.getByLabelText('Base URL'));

  await control.fault({ path: '/ai/keys', method: 'PUT', effect: 'disconnect' });
  await user.type(form.getByLabelText('Base URL'), `${baseUrl}{Enter}`);
  await form.findByText('Could not save the key');
  await press('Connect', form);
  await main.findByText('Configured - Ends in 6789');
  const cached = [queryClient.getQueryCache(), queryClient.getMutationCache()].flatMap((cache) =>
    cache.getAll().map(({ state }) => state),
  );
  expect(JSON.stringify([cached, localStorage])).not.toContain(key);

  await choose('Update key');
  expect((await screen.findByLabelText<HTMLInputElement>('API key')).value).toBe('');
  expect(screen.getByLabelText<HTMLInputElement>('Base URL').value).toBe(baseUrl);
  await press('Cancel');

  await control.fault({ path: '/ai/keys/*', method: 'DELETE', effect: 'refuse', status: 500 });
  await choose('Remove');
  await untilToast('Could not remove the key');
  await choose('Remove');
  await waitFor(() => expect(main.queryByRole('listitem', { name: VENDOR })).toBeNull());
});

it('says what became of a key whose answer was lost', async () => {
  const { user, choose, vendor, control, main } = await openModels();
  await control.fault({ path: '/ai/keys', method: 'PUT', effect: 'lose' });
  await choose('Update key');
  await user.type(await screen.findByLabelText('API key'), `${vendor.connection.key}-2{Enter}`);
  await untilToast('Key saved');
  await main.findByText('Configured - Ends in 89-2');

  // Short keys are masked whole. The first one changes what is shown, and the second does not.
  for (const [key, seen] of [
    ['abc', 'Configured - Ends in ••••'],
    ['xyz', /^No answer came/],
  ] as const) {
    await control.fault({ path: '/ai/keys', method: 'PUT', effect: 'lose' });
    await choose('Update key');
    await user.type(await screen.findByLabelText('API key'), `${key}{Enter}`);
    await screen.findByText(seen);
  }
  await user.keyboard('{Escape}');

  await control.fault({ path: '/ai/keys/*', method: 'DELETE', effect: 'lose' });
  await choose('Remove');
  await untilToast('Key removed');
  await waitFor(() => expect(main.queryByRole('listitem', { name: VENDOR })).toBeNull());
});

it('never takes a refused read for an account without providers', async () => {
  const { main, press, control } = await openModels();
  await control.fault({ path: '/ai/models', effect: 'refuse', status: 403, times: 'always' });
  notifyProvidersChanged();
  await main.findByText('Could not load your providers.');
  expect(main.queryByText(/No providers connected|Connect a provider/)).toBeNull();

  await control.order('clear-faults');
  await press('Try again');
  await main.findByRole('listitem', { name: VENDOR });
  expect(main.queryByText('Could not load your providers.')).toBeNull();
});

it('tests a key on a model that the person picks, also where the workspace runs on its owner’s keys', async () => {
  const { press, choose, control, main } = await openModels({ as: 'jonas' });
  expect(main.getByText(/runs on the keys its owner connected/)).toBeTruthy();
  await choose('Test connection');
  await press('fake-model');
  await waitFor(() => expect(document.querySelector('[data-sonner-toast]')).toBeNull());
  await press('Test connection');
  await untilToast('Connection works - tested fake-model');

  const path = '/ai/keys/*';
  for (const [fault, text] of [
    [
      { effect: 'refuse', status: 400, body: { error: 'no_provider_key' } },
      'No key configured for this provider',
    ],
    [{ effect: 'answer', body: { error: 'bad_key' } }, 'Connection failed: bad_key'],
    [{ effect: 'disconnect' }, 'No answer came. Please try again.'],
  ] as const) {
    await control.fault({ path, method: 'POST', ...fault });
    await choose('Test connection');
    await untilToast(text);
  }
});

it('sets and empties each slot with its own level, and tells the chat of the default alone', async () => {
  const { press, pickVendorModel, vendor } = await openModels();
  const heard: unknown[] = [];
  onTestFinished(onDefaultModelChanged((key) => heard.push([key, readSlotEffort('default')])));
  expect(section('Default model').getAllByRole('button')).toHaveLength(1);

  await pickVendorModel('Default model', 'high');
  await pickVendorModel('Fallback model', 'low');
  expect([stored('default'), stored('fallback')]).toEqual([
    [vendor.modelKey, 'high'],
    [vendor.modelKey, 'low'],
  ]);

  await press('Reset to default');
  expect(stored('default')).toEqual([null, undefined]);
  expect(section('Default model').getByText('Orvelle Assistant')).toBeTruthy();
  expect(stored('fallback')).toEqual([vendor.modelKey, 'low']);
  await press('Remove');
  expect(stored('fallback')).toEqual([null, undefined]);
  expect(heard).toEqual([
    [vendor.modelKey, 'high'],
    [BUILD_DEFAULT, undefined],
  ]);
});

it('says so when storage refuses a slot, and when the runtime cannot be started', async () => {
  const { press, pickVendorModel, main } = await openModels();
  const refusal = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('Storage is full');
  });
  onTestFinished(() => refusal.mockRestore());
  await pickVendorModel('Default model', 'default');
  await untilToast('Could not update the model');
  expect(section('Default model').getByText('Orvelle Assistant')).toBeTruthy();

  await main.findByText('No coding CLIs detected');
  await press('Start');
  await untilToast('Could not start the runtime');
  expect(main.getByText('Not running')).toBeTruthy();
});
