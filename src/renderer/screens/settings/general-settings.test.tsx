import { act, cleanup, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, describe, expect, it, vi } from 'vitest';
import { InEnglish } from '../../test-routes.tsx';
import { LoginItemCard } from './login-item-card.tsx';
import { UpdaterControls } from './updater-controls.tsx';

afterEach(cleanup);

const says = (text: string) => waitFor(() => expect(screen.getByRole('status').textContent).toContain(text));

describe('launch at login', () => {
  async function draw(set: () => Promise<'needs-approval'>) {
    const read = vi.fn().mockResolvedValue('off');
    render(<LoginItemCard copy="app" read={read} set={set} />, { wrapper: InEnglish });
    await says('Off');
    return { read, toggle: screen.getByRole('switch', { name: 'Launch at login' }) };
  }

  // The system's settings may have covered a part of the window only, which then stayed visible.
  it.each([
    [document, 'visibilitychange'],
    [window, 'focus'],
  ])(
    'shows what the machine reports, and follows an approval given elsewhere (%#)',
    async (target, event) => {
      const { read, toggle } = await draw(async () => 'needs-approval');
      await userEvent.click(toggle);
      await says('your system needs you to allow it');
      expect(toggle.getAttribute('aria-checked')).toBe('true');

      read.mockResolvedValue('on');
      await act(async () => void target.dispatchEvent(new Event(event)));
      expect(screen.getByRole('status').textContent).toBe('On');
    },
  );

  it('stays off after a refusal, and gives up when nothing can be read either', async () => {
    const { read, toggle } = await draw(() => Promise.reject(new Error('not allowed')));
    await userEvent.click(toggle);
    expect((await screen.findByRole('alert')).textContent).toMatch(/^Could not turn this on: Something/);
    expect(toggle.getAttribute('aria-checked')).toBe('false');

    read.mockRejectedValue(new Error('gone'));
    await userEvent.click(toggle);
    await says('This device cannot start at login');
    expect(toggle.getAttribute('aria-disabled')).toBe('true');
  });
});

it('offers a downloaded update, tells of an install that fails, and withdraws it after a failed check', async () => {
  const checkForUpdates = vi.fn().mockResolvedValue({ status: 'available', version: '2.0.0' });
  render(<UpdaterControls host={{ checkForUpdates, installUpdate: async () => false }} />, {
    wrapper: InEnglish,
  });
  const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));

  await press('Check for updates');
  await says('Update 2.0.0 is ready to install');
  await press('Restart & install');
  expect((await screen.findByRole('alert')).textContent).toContain('Could not install the update');

  checkForUpdates.mockRejectedValue(new Error('offline'));
  await press('Check for updates');
  await says('Could not check for updates');
  expect([screen.queryByRole('alert'), screen.getAllByRole('button').length]).toEqual([null, 1]);
});
