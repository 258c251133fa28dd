import { type TestHoldingOptions, testHolding } from '@orvelle/app-core/wealth/holdings/test-holding.ts';
import { act, cleanup, render, screen, waitFor, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it } from 'vitest';
import { useManualAddDialog } from '../add-holding/manual-add-context.tsx';
import { WealthScreen } from '../loader/wealth-screen.tsx';
import { createTestHost } from '../test-host.tsx';
import { HOLDINGS_QUERY_KEY, readHoldingsPage } from './holdings-reads.ts';
import { HoldingsView } from './holdings-view.tsx';

afterEach(cleanup);

const AddDialog = () => useManualAddDialog().open && <p>The form is open</p>;

async function openList(
  holdings: Record<string, TestHoldingOptions>,
  {
    search = '',
    confirmed,
    ...options
  }: Parameters<typeof createTestHost>[0] & { search?: string; confirmed?: Promise<Response> } = {},
) {
  const items = Object.entries(holdings).map(([name, holding]) => testHolding(name, holding));
  const host = createTestHost({
    useSearchParams: () => new URLSearchParams(search),
    answer: ({ path, query }) =>
      path === '/wealth/holdings'
        ? {
            items: items.filter(({ status }) => status === query.get('status')),
            baseCurrency: 'EUR',
            hasArchived: items.some(({ status }) => status === 'ARCHIVED'),
          }
        : path.endsWith('/confirm')
          ? confirmed
          : undefined,
    ...options,
  });
  render(
    <>
      <WealthScreen queryKey={HOLDINGS_QUERY_KEY} load={() => readHoldingsPage(host.host.api, 'ACTIVE')}>
        {(page) => <HoldingsView initial={page} />}
      </WealthScreen>
      <AddDialog />
    </>,
    { wrapper: host.wrapper },
  );
  await screen.findByRole('searchbox');
  return { ...host, user: userEvent.setup() };
}

const row = (name: string) => screen.getByRole('link', { name }).closest('tr')!;

it.each<[TestHoldingOptions, string, string?]>([
  [{ expectedReturn: { percent: '4', source: 'ESTIMATED' } }, 'Savings account · 4.0% a year · estimated'],
  [
    { superclass: 'MORTGAGE', expectedReturn: { percent: '4', source: 'STATED' } },
    '4.0% interest',
    'estimated',
  ],
  [
    { unit: 'SHARE', quantity: '3', livePriced: true },
    'Edit how many 3 shares · No live price',
    'Edit value',
  ],
  [{ base: '90', native: '1000', currency: 'USD', yourSharePercent: '12.5' }, '€90$1,00012.50% yours'],
  [{ yourSharePercent: '50', yourShareApplies: false }, '€100', 'yours'],
  [{ base: null, native: '5', currency: 'USD' }, "$5Awaiting today's rate for USD"],
  [{ base: null }, 'Edit value unknown', 'Awaiting'],
  [
    { contributes: false, ownValueSuperseded: true, lastConfirmedOn: null },
    'Counted through what is inside',
    'unknown',
  ],
  [{ contributes: false }, 'Counted with what holds it', 'inside'],
])('a row of %j reads "%s"', async (holding, text, absent = 'Counted') => {
  await openList({ Thing: holding });
  expect(row('Thing').textContent).toContain(text);
  expect(row('Thing').textContent).not.toContain(absent);
});

it.each<[TestHoldingOptions, string]>([
  [{ base: null, native: '5', currency: 'USD' }, "Awaiting today's rate"],
  [{ base: null }, 'unknown'],
  [{ contributes: false, ownValueSuperseded: true }, '€0Counted through what is inside'],
])('a group of only %j is headed "%s"', async (holding, text) => {
  await openList({ Thing: holding });
  expect(screen.getAllByRole('rowheader')[0]?.nextElementSibling?.textContent).toBe(text);
});

it('states no total that would be zero only for want of a rate', async () => {
  await openList({ Dong: { base: null, native: '5', currency: 'VND' } });
  const totals = screen.getAllByRole('definition').map(({ textContent }) => textContent);
  expect(totals).toEqual(['unknown', '€0', 'unknown']);
});

it('offers the chat from a row, and no confirmation of a figure that is not its own', async () => {
  const { user, chat } = await openList({ Pension: { ownValueSuperseded: true } });
  await user.click(screen.getByRole('button', { name: 'More actions for Pension' }));
  const items = await screen.findAllByRole('menuitem');
  expect(items.map((item) => item.textContent)).toEqual([
    'Record value',
    'Ask in chat',
    'Set update reminder',
    'Archive',
  ]);
  await user.click(items[1]!);
  expect(chat.openWithDraft).toHaveBeenCalledWith('About my Pension: ');
});

it('takes a row that is "Still correct" away at once, and brings it back when that is refused', async () => {
  const { promise: confirmed, resolve: answer } = Promise.withResolvers<Response>();
  const { user } = await openList(
    { Attic: { freshness: 'due' }, Barn: { freshness: 'due' } },
    { search: 'filter=needs-update', confirmed },
  );
  await user.click(within(row('Attic')).getByRole('button', { name: 'Still correct' }));
  expect(screen.getAllByRole('button', { name: 'Still correct' })).toHaveLength(1);
  answer(new Response(null, { status: 500 }));
  await screen.findByRole('link', { name: 'Attic' });
  expect(screen.getAllByRole('button', { name: 'Still correct' })).toHaveLength(2);
});

it('leads from an emptied book to its archive, where a sale without a receipt offers nothing', async () => {
  const { user } = await openList({ Boat: { status: 'ARCHIVED', sold: true } });
  screen.getByText('Everything you have is archived. Open Archived to see it.');
  await user.click(screen.getByRole('button', { name: 'Archived' }));
  await screen.findByText('sold');
  expect(within(row('Boat')).queryByRole('button')).toBeNull();
  expect(screen.queryByText('Net')).toBeNull();
});

it.each([
  ['admin', true],
  ['member', false],
] as const)('a link that asks for the form opens it for the role %s: %s', async (role, opens) => {
  await openList({ Cash: { yourSharePercent: '50' } }, { role, search: 'new=1' });
  await screen.findByText("50% this workspace's share");
  await waitFor(() => expect(screen.queryByText('The form is open') !== null).toBe(opens));
});

it('remembers what is folded for each workspace apart', async () => {
  const { user, switchWorkspace } = await openList({ Wallet: {} });
  const fold = (expanded: boolean) => screen.findByRole('button', { name: 'Cash, 1 holding', expanded });
  await user.click(await fold(true));
  expect(screen.queryByRole('link', { name: 'Wallet' })).toBeNull();
  act(() => switchWorkspace('firm'));
  await fold(true);
  act(() => switchWorkspace('home'));
  await fold(false);
});

it('finds what is folded away, also in an earlier search, and folds it again afterwards', async () => {
  const { user } = await openList({ Wallet: {} });
  for (const typed of ['wal', 'let']) {
    await user.click(screen.getByRole('button', { name: 'Cash, 1 holding' }));
    expect(screen.queryByRole('link', { name: 'Wallet' })).toBeNull();
    await user.type(screen.getByRole('searchbox'), typed);
    await screen.findByRole('link', { name: 'Wallet' });
  }
  await user.clear(screen.getByRole('searchbox'));
  await waitFor(() => expect(screen.queryByRole('link', { name: 'Wallet' })).toBeNull());
});
