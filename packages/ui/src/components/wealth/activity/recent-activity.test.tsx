import type { RecentItem } from '@orvelle/wealth/wire/dashboard.ts';
import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it } from 'vitest';
import { recentOf, refusal } from '../dashboard/test-answers.ts';
import { createTestHost, watchReadsAgain } from '../test-host.tsx';
import { RecentActivity } from './recent-activity.tsx';

const RECEIPTS = [
  { id: 'sync', activityCount: 5, undoable: true },
  { id: 'buy', activityCount: 1, undoable: true },
];
const ITEMS = ['sync', 'buy', 'sync'].map((receiptId, id) => recentOf(String(id), { receiptId }));

function show(items: RecentItem[], options?: Parameters<typeof createTestHost>[0]) {
  const test = createTestHost(options);
  const onChanged = watchReadsAgain(test.queryClient);
  render(<RecentActivity items={items} receipts={RECEIPTS} baseCurrency="EUR" />, {
    wrapper: test.wrapper,
  });
  return { onChanged, undos: () => test.requests.filter(({ method }) => method === 'POST') };
}

const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));
const money = { baseCurrency: 'EUR', native: '1100', currency: 'SEK' };

afterEach(cleanup);

it.each<[Partial<RecentItem>, string]>([
  [{ amount: { ...money, base: '100' } }, '€100.00'],
  [{ amount: { ...money, base: null } }, 'SEK 1,100.00'],
  [{ unit: 'PERCENT', quantityDelta: '2.5' }, '+2.5%'],
  [{ unit: 'PERCENT', quantityDelta: '2.5', kind: 'VALUATION' }, '2.5%'],
  [{ kind: 'RATE', side: 'LIABILITY' }, 'Interest rate set'],
  [{ holdingName: null }, 'unknown'],
])('writes %j with "%s"', (row, text) => {
  show([recentOf('1', row)]);
  screen.getByText(text);
  expect(screen.queryAllByText('unknown')).toHaveLength(text === 'unknown' ? 1 : 0);
});

it('undoes one change at a time, and tries a refused one again with its key', async () => {
  const first = Promise.withResolvers();
  const answers = [first.promise, {}];
  const { onChanged, undos } = show(ITEMS, {
    answer: ({ method }) => (method === 'POST' ? answers.shift() : undefined),
  });
  screen.getByText('3 more rows');
  for (const name of ['Undo all 5', 'Undo all 5', 'Undo this']) await press(name);
  expect(undos().map(({ path }) => path)).toEqual(['/wealth/undo/sync']);

  first.resolve(refusal(409));
  await waitFor(() => expect(screen.getByText('Undo all 5').getAttribute('aria-disabled')).not.toBe('true'));
  expect(onChanged).not.toHaveBeenCalled();
  await press('Undo all 5');
  await waitFor(() => expect(onChanged).toHaveBeenCalledOnce());
  expect(undos()[1]?.body).toEqual(undos()[0]?.body);
});

it('describes equal buttons by the rows that they undo', () => {
  const rowOf = (id: string, holdingName: string) => recentOf(id, { receiptId: id, holdingName });
  show([rowOf('buy', 'Gold coins'), rowOf('sync', 'Pension')]);
  screen.getByRole('button', { name: 'Undo this', description: /^Gold coins / });
  screen.getByRole('button', { name: 'Undo all 5', description: /^Pension / });
});

it('offers a viewer no undo', async () => {
  show(ITEMS, { role: 'member' });
  await waitFor(() => expect(screen.queryByRole('button')).toBeNull());
});
