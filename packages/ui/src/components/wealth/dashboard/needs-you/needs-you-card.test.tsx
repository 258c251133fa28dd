import { testHolding } from '@orvelle/app-core/wealth/holding/test-holding.ts';
import { allNeedsYouRows } from '@orvelle/app-core/wealth/needs-you-rows.ts';
import type { IncompleteAnswer, IncompleteBank } from '@orvelle/wealth/wire/dashboard.ts';
import { cleanup, render, screen, waitFor, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { toast } from 'sonner';
import { afterEach, expect, it, vi } from 'vitest';
import { createTestHost, watchReadsAgain } from '../../test-host.tsx';
import { needOf, refusal, TODAY } from '../test-answers.ts';
// The card loads this dialog when it is first needed. Imported here, it keeps no test waiting.
import './door-dialog.tsx';
import { NeedsYouCard } from './needs-you-card.tsx';

function show(needs: Partial<IncompleteAnswer>, options?: Parameters<typeof createTestHost>[0]) {
  const test = createTestHost(options);
  const onChanged = watchReadsAgain(test.queryClient);
  render(<NeedsYouCard rows={allNeedsYouRows({ items: [], ...needs })} today={TODAY} />, {
    wrapper: test.wrapper,
  });
  return { ...test, onChanged };
}

const item = (...need: Parameters<typeof needOf>) => ({ items: [needOf(...need)] });
const bank = (reason: IncompleteBank['reason'], more?: Partial<IncompleteBank>) => ({
  banks: [{ reason, connectionId: 'a&b', bank: 'Nordbank', endsOn: null, accounts: [], ...more }],
});
const account = (lastStatementOn: string | null) => ({
  accounts: [{ accountId: 'depot', account: 'Depot', holdings: 2, dueOn: TODAY, lastStatementOn }],
});
const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

it.each([
  [item('OVERDUE'), 'Car | overdue for a check · 3 days ago | Still correct'],
  [
    item('NOT_ON_STATEMENT', { account: 'Depot' }),
    'Car | Not in your Depot statement of 3 days ago | Still there | Sold it',
  ],
  [
    item('NOT_ON_STATEMENT', { account: ' ', side: 'LIABILITY' }),
    'Car | Not in your statement of 3 days ago | Still there',
  ],
  [item('UNPRICED'), 'Car | has no live price | Record value'],
  [item('UNPRICED', { feedLinked: false }), 'Car | has no live price | Link a price'],
  [item('COST_UNKNOWN'), 'Car | what does it cost? | Set the interest rate'],
  [item('AWAITING_RATE', { dueOn: null }), "Car | is waiting for today's rate · unknown | Open"],
  [account('2026-09-29'), 'Depot | 2 holdings · last statement yesterday | Update'],
  [account(null), 'Depot | 2 holdings · no statement yet | Update'],
  [
    bank('BANK_ACCESS_ENDING', { endsOn: '2026-10-04' }),
    'Reconnect Nordbank | Access ends on Oct 4, 2026 | Reconnect',
  ],
  [bank('BANK_ACCESS_ENDING'), 'Reconnect Nordbank | Access has ended | Reconnect'],
  [bank('BANK_PAUSED_CREDITS'), 'Nordbank paused | Add funds to resume | Add funds'],
  [
    bank('BANK_PAUSED_CREDITS', { accounts: ['Giro', 'Card'] }),
    'Giro, Card paused | Add funds to resume | Add funds',
  ],
])('words row %#', (needs, words) => {
  show(needs);
  const parts = within(screen.getByRole('listitem')).getAllByText(/./);
  expect(parts.map(({ textContent }) => textContent).join(' | ')).toBe(words);
});

it('leads a bank to its settings and an account to the chat, and unfolds the rest in place', async () => {
  const items = ['a', 'b', 'c'].map((holdingId) => needOf('DUE', { holdingId }));
  const { chat } = show({ ...bank('BANK_ACCESS_ENDED'), ...account(null), items });
  expect(screen.getByRole('link', { name: 'Reconnect' }).getAttribute('href')).toBe(
    '/settings/wealth?reconnect=a%26b',
  );
  await press('Update');
  expect(chat.openWithDraft).toHaveBeenCalledWith('Here is my latest Depot screenshot.');

  expect(screen.getAllByRole('listitem')).toHaveLength(3);
  await press('See all 5');
  expect(screen.getAllByRole('listitem')).toHaveLength(5);
  screen.getByRole('button', { name: 'Show fewer', expanded: true });
});

it('leads an account to the list where there is no assistant', () => {
  show(account(null), { hasAssistant: false });
  expect(screen.queryByRole('button')).toBeNull();
  expect(screen.getByRole('link').getAttribute('href')).toBe('/holdings?filter=needs-update');
});

it('gives a viewer the rows and no control', async () => {
  show({ ...bank('BANK_ACCESS_ENDED'), ...account(null), ...item('DUE') }, { role: 'member' });
  await waitFor(() => expect(screen.queryByRole('button')).toBeNull());
  expect(screen.getAllByRole('link').map(({ textContent }) => textContent)).toEqual(['Car']);
});

it('leaves the bank of the workspace to its owner', async () => {
  show({ ...bank('BANK_PAUSED_CREDITS'), ...item('DUE') }, { role: 'admin' });
  await waitFor(() => expect(screen.queryByRole('link', { name: 'Add funds' })).toBeNull());
  screen.getByRole('button', { name: 'Still correct' });
});

it('says under its row that a confirmation failed, until the next one', async () => {
  const answers = [refusal(409, { error: 'wealth.errors.superseded' }), {}];
  const { onChanged } = show(item('DUE'), {
    answer: ({ method }) => (method === 'POST' ? answers.shift() : undefined),
  });
  await press('Still correct');
  await screen.findByText('That did not save. Try again.');
  expect(onChanged).not.toHaveBeenCalled();

  await press('Still correct');
  await waitFor(() => expect(onChanged).toHaveBeenCalledOnce());
  expect(screen.queryByText('That did not save. Try again.')).toBeNull();
});

it('opens no dialog for a holding that cannot be read', async () => {
  const error = vi.spyOn(toast, 'error');
  show(item('NOT_ON_STATEMENT'));
  await press('Sold it');
  await waitFor(() => expect(error).toHaveBeenCalledWith('We could not open that holding.'));
  expect(screen.queryByRole('dialog')).toBeNull();
});

it('asks for the rate of an account under the name that tells it from another', async () => {
  show(item('EARNINGS_UNKNOWN', { name: 'Savings · Nordbank' }), {
    answer: () => testHolding({ name: 'Savings' }),
  });
  await press('Set what it earns');
  await screen.findByRole('dialog', { name: 'What does Savings · Nordbank earn?' });
});

it('keeps a half-filled dialog when its row, the last one, is settled elsewhere', async () => {
  const { wrapper } = createTestHost();
  const card = (needs: IncompleteAnswer) => <NeedsYouCard rows={allNeedsYouRows(needs)} today={TODAY} />;
  const { rerender } = render(card(item('UNPRICED', { feedLinked: false })), { wrapper });
  await press('Link a price');
  const ticker = await screen.findByRole<HTMLInputElement>('textbox', { name: 'Ticker or ISIN' });
  await userEvent.type(ticker, 'TSLA');
  rerender(card({ items: [] }));
  expect(screen.queryByRole('listitem')).toBeNull();
  expect(screen.getByRole<HTMLInputElement>('textbox', { name: 'Ticker or ISIN' }).value).toBe('TSLA');
});

it('never opens a holding on the figures of another, whose sale is still on its way', async () => {
  const sale = Promise.withResolvers();
  const value = { ...testHolding().value, native: '900' };
  const boat = testHolding({ id: 'boat', name: 'Boat', value });
  const items = [testHolding(), boat].map(({ id, name }) =>
    needOf('NOT_ON_STATEMENT', { holdingId: id, name }),
  );
  show(
    { items },
    {
      answer({ method, path }) {
        if (method === 'POST') return sale.promise;
        return [testHolding(), boat].find(({ id }) => path === `/wealth/holdings/${id}`);
      },
    },
  );
  const openSale = async (row: number) => {
    await userEvent.click(screen.getAllByRole('button', { name: 'Sold it' })[row]!);
    await screen.findByRole('dialog');
  };
  await openSale(0);
  await press('Record the sale');
  await press('Cancel');
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());

  await openSale(1);
  screen.getByRole('dialog', { name: 'You sold Boat' });
  const error = vi.spyOn(toast, 'error');
  sale.resolve(refusal(409, { message: 'It is gone already.' }));
  await waitFor(() => expect(error).toHaveBeenCalledWith('It is gone already.', undefined));
  const amount = screen.getByRole<HTMLInputElement>('textbox', { name: 'What did it sell for?' });
  expect(amount.value).toBe('900');
});
