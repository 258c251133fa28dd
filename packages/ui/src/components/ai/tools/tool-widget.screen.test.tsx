import { config } from '@orvelle/config/app-config.ts';
import { openScreen } from '@orvelle/screen-tests/open-screen.tsx';
import { type Beat, startFakeVendor } from '@orvelle/service-standin/assistant/fake-vendor.ts';
import { HOUSEHOLD_ID, people } from '@orvelle/service-standin/people.ts';
import { booksOf } from '@orvelle/service-standin/wealth/test-books.ts';
import { act, screen, waitFor } from '@testing-library/react';
import { afterEach, expect, it, onTestFinished, vi } from 'vitest';
import { WIDGET_VIEW_LOADERS } from '../../mcp-widgets/widget-views.ts';

afterEach(() => void vi.restoreAllMocks());

const HISTORY = { call: 'wealth_history', input: {} };

const drawn = () => [...document.querySelectorAll<HTMLElement>('[data-widget]')];
const drawnIds = () => drawn().map(({ dataset }) => dataset.widget);
const figures = () =>
  [...document.querySelectorAll('[data-slot=widget-figure]')].map(({ textContent }) => textContent);

async function openChatPage() {
  const vendor = await startFakeVendor();
  onTestFinished(vendor.close);
  localStorage.setItem('chat_model_default', vendor.modelKey);
  const app = await openScreen('/chat', {
    prepare({ client }) {
      // A test may end while the list is read again. The service answers that before it closes.
      onTestFinished(async () => void (await client.get('/ai/threads')));
      return client.put('/ai/keys', vendor.connection);
    },
  });
  const { user, main } = app;
  return {
    ...app,
    sent: (path: string) => app.requests.filter((request) => request.path === path),
    async ask(...calls: Beat[]) {
      const closing = `That is answer ${vendor.requests.length}.`;
      const { promise: until, resolve: end } = Promise.withResolvers<void>();
      vendor.script(calls, [closing, { until }]);
      await user.click(await main.findByRole('textbox', { name: 'Message' }));
      await user.paste('Show me');
      const send = await main.findByRole<HTMLButtonElement>('button', { name: 'Send' });
      await waitFor(() => expect(send.disabled).toBe(false));
      await user.keyboard('{Enter}');
      await main.findByText(closing);
      end();
    },
  };
}

it('leaves the row alone where a widget throws or its code does not come, and asks for that code again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const broken = vi.fn(() => {
    throw new Error('broken');
  });
  vi.spyOn(WIDGET_VIEW_LOADERS, 'spending').mockResolvedValue(broken);
  vi.spyOn(WIDGET_VIEW_LOADERS, 'needs-update').mockRejectedValueOnce(new Error('not loaded'));
  const needs = { call: 'wealth_incomplete', input: {} };
  const { ask } = await openChatPage();

  await ask({ call: 'wealth_spending', input: {} }, needs, { call: 'list_received_invitations', input: {} });
  await waitFor(() => expect(broken).toHaveBeenCalled());
  await waitFor(() => expect(drawnIds()).toEqual(['invitations']));
  expect(document.querySelectorAll('[data-slot=tool-call]')).toHaveLength(3);

  await ask(needs);
  await waitFor(() => expect(drawnIds().at(-1)).toBe('needs-update'));
});

it('draws rows only, and asks for no links, where widgets are switched off', async () => {
  const { mcpServer } = config;
  Object.assign(config, { mcpServer: { enabled: true, apps: false } });
  onTestFinished(() => void Object.assign(config, { mcpServer }));
  const { ask, sent } = await openChatPage();
  await ask(HISTORY);
  expect(document.querySelectorAll('[data-slot=tool-call]')).toHaveLength(1);
  expect([drawn(), sent('/ai/widgets/links')]).toEqual([[], []]);
});

it('reads anew after a change made by hand, of which no signal tells this window', async () => {
  const { ask, goTo, user } = await openChatPage();
  await ask(HISTORY);
  await waitFor(() => expect(figures()).toEqual([expect.stringMatching(/^€/)]));

  await goTo('/settings/wealth');
  const currency = await screen.findByLabelText('Base currency', { selector: '[role=combobox]' });
  await user.click(currency);
  await user.click(await screen.findByText(/^USD — /, { selector: '[data-open] [role=option] *' }));
  await waitFor(() => expect(currency.textContent).toBe('USD'));

  await goTo('/chat');
  await ask(HISTORY);
  await waitFor(() => expect(figures()).toHaveLength(2));
  expect(figures()[1]).toMatch(/^\$/);
});

it('shows open invitations as they are now, on the card of an old answer as on that of a new one', async () => {
  const { ask, client, goTo, sent } = await openChatPage();
  const list = { call: 'list_organization_members', input: {} };
  const invited = () =>
    drawn().map(({ textContent }) => textContent.match(/(elin|emil)(?=@invited)/g)?.join());
  async function inviteAndList(name: string, reads: number) {
    const invitation = { email: `${name}@invited.example`, role: 'member', organizationId: HOUSEHOLD_ID };
    await client.post('/auth/organization/invite-member', invitation);
    await ask(list);
    await waitFor(() => expect(sent('/ai/tools/call')).toHaveLength(reads));
  }
  await inviteAndList('elin', 1);
  await inviteAndList('emil', 2);
  await act(() => goTo('/settings/wealth'));
  await act(() => goTo('/chat'));
  await waitFor(() => expect(invited()).toEqual(['elin,emil', 'elin,emil']));
});

it('keeps neither a session nor a read that a late retry made in the next workspace', async () => {
  const { ask, client, control } = await openChatPage();
  async function switchTo(id: string, name: string) {
    await client.switchTo(id);
    document.dispatchEvent(new Event('visibilitychange'));
    await screen.findByText(name, { selector: '[data-slot=sidebar-header] *' });
  }
  async function showsOwnNetWorth() {
    await ask(HISTORY);
    const { body } = await client.get<{ netWorth: { base: string } }>('/wealth/portfolio');
    await waitFor(() => expect(figures()).toHaveLength(1));
    expect(Number(figures()[0]?.replace(/[€,]/g, ''))).toBeCloseTo(Number(body.netWorth.base), 1);
  }
  await control.fault({ path: '/ai/tools/session', effect: 'hold' });
  await control.fault({
    path: '/ai/tools/call',
    effect: 'refuse',
    status: 404,
    body: { error: 'not_found' },
  });
  await ask(HISTORY);
  await waitFor(async () => expect((await control.state()).heldAnswers).toBe(1));

  await switchTo(people.nora.personalWorkspaceId, 'Personal');
  await control.order('release-answers');
  await showsOwnNetWorth();
  await switchTo(HOUSEHOLD_ID, 'Lindqvist household');
  await showsOwnNetWorth();
});

const DEPOSIT = {
  call: 'wealth_record',
  input: {
    holding: 'Rainy-day savings',
    action: 'deposit',
    amount: '1234.56',
    idempotency_key: 'once',
    preview: true,
  },
};

async function openPreview() {
  const app = await openChatPage();
  const { ask, goTo, main, user } = app;
  await ask(DEPOSIT);
  return {
    ...app,
    async press(...names: string[]) {
      for (const name of names) await user.click(await main.findByRole('button', { name }));
    },
    async drawAnew(meanwhile?: () => void) {
      await act(() => goTo('/settings/wealth'));
      await waitFor(() => expect(drawn()).toEqual([]));
      meanwhile?.();
      await act(() => goTo('/chat'));
    },
  };
}

it('says of a preview drawn anew that nothing was changed only while that is known', async () => {
  const { press, drawAnew, main, control } = await openPreview();
  await drawAnew();
  await press('Cancel');
  await main.findByText('Cancelled. Nothing was changed.');

  await drawAnew();
  await control.fault({ path: '/ai/widgets/approvals/decide', effect: 'drop' });
  await press('Confirm', 'Approve');
  await main.findByRole('alert');
  await drawAnew();
  await press('Cancel');
  await main.findByText(/^This may have gone through/);
});

it('shows a saved preview as saved when it is drawn anew, and writes it once when that is forgotten', async () => {
  const { press, drawAnew, main, client, control, queryClient } = await openPreview();
  const savings = async () => Number((await booksOf(client).detail('savings')).value.native);
  const before = await savings();

  // The answer is held back until the card that waits for it has gone.
  await control.fault({ path: '/ai/widgets/approvals/decide', effect: 'hold' });
  await press('Confirm', 'Approve');
  await waitFor(async () => expect((await control.state()).heldAnswers).toBe(1));
  await drawAnew();
  await control.order('release-answers');
  await main.findByRole('group', { name: 'Saved' });
  await drawAnew();
  await main.findByRole('group', { name: 'Saved' });
  expect(main.queryByRole('button', { name: 'Confirm' })).toBeNull();

  // A sign-out clears the queries in the same way.
  await drawAnew(() => queryClient.clear());
  await press('Cancel');
  await main.findByText('Cancelled. If this was saved earlier, it stays saved.');
  await drawAnew();
  await press('Confirm', 'Approve');
  await main.findByRole('group', { name: 'Already saved' });
  expect((await savings()) - before).toBeCloseTo(1234.56);
});
