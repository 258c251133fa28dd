// This build configures no live chat, so no end-to-end run reaches the launcher.
import { withSeams } from '@orvelle/app-core/seams/test-seams.tsx';
import { supportConfig } from '@orvelle/config/support.ts';
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { InEnglish } from '../../test-routes.tsx';
import { SupportLauncher } from './support-launcher.tsx';

const shipped = { ...supportConfig };
const NORA = { id: 'nora', email: 'nora@a.example', name: '' };
const clearance = () => document.documentElement.style.getPropertyValue('--support-launcher-clearance');

afterEach(() => {
  cleanup();
  Object.assign(supportConfig, shipped);
  vi.unstubAllGlobals();
});

const draw = (user: typeof NORA | null) =>
  render(
    <InEnglish>
      <SupportLauncher />
    </InEnglish>,
    { wrapper: withSeams({ identity: { useUser: () => user } }) },
  );

it('claims its corner only with a provider, and only while it shows', () => {
  expect([draw(NORA).container.innerHTML, clearance()]).toEqual(['', '']);
  Object.assign(supportConfig, { crisp: { websiteId: 'site' } });
  const { unmount } = draw(NORA);
  expect(clearance()).toBe('72px');
  unmount();
  expect(clearance()).toBe('');
});

it.each([
  [null, 200, 'nora', null],
  [NORA, 200, 'nora', { id: 'nora', email: NORA.email, identifierHash: 'signed' }],
  [NORA, 200, 'jonas', { id: 'nora', email: NORA.email }],
  [NORA, 500, 'nora', { id: 'nora', email: NORA.email }],
])('for %j, after an answer %i about %s, the chat opens as %j', async (user, status, userId, identity) => {
  const open = vi.fn(async () => ({ ok: true }));
  const body = JSON.stringify({ userId, identifierHash: 'signed' });
  const request = async () => ({ ok: true, value: { status, statusText: '', headers: {}, body } });
  vi.stubGlobal('api', { support: { open }, backend: { request } });
  Object.assign(supportConfig, { chatwoot: { websiteToken: 'token' } });
  draw(user);
  fireEvent.click(screen.getByRole('button', { name: 'Chat with support' }));
  await waitFor(() => expect(open.mock.calls).toEqual([[identity]]));
});
