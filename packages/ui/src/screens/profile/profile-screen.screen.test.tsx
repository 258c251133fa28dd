import { openScreen, toasts } from '@orvelle/screen-tests/open-screen.tsx';
import { screen, waitFor } from '@testing-library/react';
import { expect, it } from 'vitest';

const UPDATE = '/auth/update-user';
const toasted = (text: string) => waitFor(() => expect(toasts()).toContain(text));
const box = (name: string) => screen.findByRole('checkbox', { name });

it.each([
  ['gb', 'United Kingdom'],
  ['XX', 'Select your country'],
])('with the country %s stored, saves what is typed and touches nothing else', async (country, shown) => {
  const { user, main, control, requests, client } = await openScreen('/settings/profile', {
    prepare: ({ client }) => client.post(UPDATE, { country }),
  });
  const name = await main.findByLabelText('Name');
  expect(main.getByRole('combobox', { name: 'Your country' }).textContent).toContain(shown);
  await user.clear(name);
  await user.keyboard(' {Enter}');
  await main.findByText('Name is required');

  await control.fault({ path: UPDATE, effect: 'refuse', status: 400, body: { message: 'Not today.' } });
  await user.keyboard('Nora Berg{Enter}');
  await toasted('Not today.');
  await control.fault({ path: UPDATE, effect: 'disconnect' });
  await user.keyboard('{Enter}');
  await toasted('Failed to update profile');
  // Another device may have changed the rest since.
  await client.post(UPDATE, { country: 'SE', phone: '+46 1' });
  await control.fault({ path: UPDATE, effect: 'drop' });
  await user.keyboard('{Enter}');
  await toasted('Profile updated successfully');
  await screen.findByRole('button', { name: /Nora Berg/ });
  expect(requests.findLast(({ path }) => path === UPDATE)?.body).toEqual({ name: 'Nora Berg' });
  await waitFor(() =>
    expect(main.getByRole('combobox', { name: 'Your country' }).textContent).toContain('Sweden'),
  );
});

it('shows at each visit what another device has changed', async () => {
  const { main, client, goTo } = await openScreen('/settings/profile');
  await main.findByDisplayValue('Nora Lindqvist');
  await goTo('/settings/security');
  await main.findByText('Two-factor authentication');
  await client.post(UPDATE, { name: 'Nora Berg' });
  await goTo('/settings/profile');
  await main.findByDisplayValue('Nora Berg');
});

it.each([
  ['Stay updated', '/email/preference', 'Email preferences updated', { marketingOptIn: true }],
  ['Allow usage analytics', UPDATE, 'Analytics preference updated', { analyticsOptOut: true }],
])(
  '"%s" is saved at once, ends as it is stored, and leaves what is typed',
  async (label, path, done, stored) => {
    const { user, main, control, client } = await openScreen('/settings/profile');
    const name = await main.findByLabelText<HTMLInputElement>('Name');
    await user.type(name, '-Berg');
    const choice = await box(label);
    const before = choice.getAttribute('aria-checked');
    async function click() {
      await waitFor(() => expect(choice.getAttribute('aria-readonly')).toBeNull());
      await user.click(choice);
    }

    await control.fault({ path, effect: 'refuse', status: 500 });
    await click();
    await toasted('Failed to update profile');
    expect(choice.getAttribute('aria-checked')).toBe(before);

    await click();
    await toasted(done);
    expect(choice.getAttribute('aria-checked')).not.toBe(before);
    expect((await client.get('/auth/get-session')).body).toMatchObject({ user: stored });

    await control.fault({ path, effect: 'drop' });
    await click();
    await waitFor(() =>
      expect([choice.getAttribute('aria-readonly'), choice.getAttribute('aria-checked')]).toEqual([
        null,
        before,
      ]),
    );
    await waitFor(() => expect(toasts()[0]).toBe(done));
    expect(toasts().filter((text) => text === 'Failed to update profile').length).toBeLessThan(2);

    // Nothing tells at first whether it was saved. The account is then read once more, and does.
    await control.fault({ path, effect: 'drop' });
    await control.fault({ path: '/auth/get-session', effect: 'disconnect' });
    await click();
    await toasted('No answer came, so this may have gone through. Look before you try again.');
    expect(choice.getAttribute('aria-checked')).not.toBe(before);
    expect(name.value).toBe('Nora Lindqvist-Berg');
  },
);
