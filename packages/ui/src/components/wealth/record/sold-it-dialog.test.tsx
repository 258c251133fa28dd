import type { SoldHolding } from '@orvelle/app-core/wealth/record/sale-draft.ts';
import { setDisplayedWorkspace } from '@orvelle/app-core/workspace/workspace-guard.ts';
import { cleanup, screen, waitFor } from '@testing-library/react';
import { expect, it, onTestFinished } from 'vitest';
import { type Answerer, button, closed, field, showDialog } from '../test-dialog.tsx';
import { SoldItDialog } from './sold-it-dialog.tsx';

const LOAN = {
  id: 'loan',
  name: 'Loan',
  currency: 'EUR',
  unit: 'CUR',
  quantity: null,
  type: { isFungible: false },
  value: { native: '400000' },
  livePriced: false,
  yourShareApplies: true,
  yourSharePercent: '50',
} as const;

const show = (answer: Answerer, detail: SoldHolding = LOAN) =>
  showDialog((state) => <SoldItDialog detail={detail} {...state} />, answer);

const row = (id: string, unit = 'CUR', side = 'ASSET', currency = 'EUR') => ({
  id,
  name: id,
  unit,
  type: { side },
  value: { currency },
});

it('offers the other balances in its currency, and keeps them when a later read fails', async () => {
  const items = [
    row('loan'),
    row('Savings'),
    { ...row('Giro'), account: { name: 'Nordbank' } },
    { ...row('other'), name: 'Giro', account: { name: 'Kustbanken' } },
    row('Fund', 'UNIT'),
    row('Card', 'CUR', 'LIABILITY'),
    row('Kronor', 'CUR', 'ASSET', 'SEK'),
    { ...row('Pension of funds'), ownValueSuperseded: true },
    { ...row('Unknown balance'), value: { currency: 'EUR', native: null } },
  ];
  const pages = [{ items }];
  const { user, press, reopen, requests } = show(() => pages.shift());
  await waitFor(() => expect(pages).toEqual([]));
  await screen.findByText('Only accounts in EUR are listed, since this sale is in EUR.');
  await press('Cancel');
  await reopen();
  await user.click(screen.getByRole('combobox'));
  const options = await screen.findAllByRole('option');
  expect(options.map((option) => option.textContent)).toEqual([
    'A new account',
    'Savings',
    'Giro · Nordbank',
    'Giro · Kustbanken',
    'Unknown balance',
    'Nowhere on my books',
  ]);
  expect(requests).toHaveLength(2);
});

it("sells the reader's part in one press, reads again, and then leads to the money", async () => {
  const { press, writes, router, onLanded } = show(({ method }) =>
    method === 'POST' ? { cash: { id: 'a/b' } } : undefined,
  );
  expect(field('What did it sell for?').value).toBe('200000');
  screen.getByText('What you get from your 50%');
  screen.getByText('Your 50% of the €400,000.00 on record');
  await press('Record the sale');
  await waitFor(() => expect(router.push).toHaveBeenCalledWith('/holdings/a%2Fb'));
  expect(onLanded).toHaveBeenCalledBefore(router.push);
  expect(writes()).toMatchObject([{ amount: '200000', proceeds: { to: 'new', name: 'Loan proceeds' } }]);
});

it('offers the price of all for no part of it', async () => {
  const fund = { ...LOAN, unit: 'SHARE', quantity: '20', livePriced: true } as const;
  const sold = { cash: null, understood: { quantity: '1.5' } };
  const answer: Answerer = ({ method }) => (method === 'POST' ? sold : undefined);
  const { user, fill, press, toasts } = show(answer, fund);
  const price = () => field('What did it sell for?').value;
  await fill('How many?', '2');
  expect([price(), button('Record the sale').disabled]).toEqual(['', true]);
  await user.type(field('How many?'), '0');
  expect(price()).toBe('200000');
  await fill('What did it sell for?', '150000');
  await fill('How many?', '1,5');
  expect(price()).toBe('150000');
  await press('Record the sale');
  await waitFor(() => expect(toasts).toEqual(['success: Sold 1.5 shares of Loan']));
});

it('asks for the reader’s part of what is left, as for that of the price', async () => {
  const wine = { ...LOAN, unit: 'BOTTLE', quantity: '20', type: { isFungible: true } } as const;
  const { user } = show(() => undefined, wine);
  await waitFor(() => expect(document.activeElement).toBe(field('How many?')));
  await user.keyboard('5');
  expect(field('How many?').value).toBe('5');
  screen.getByText('What you get from your 50%');
  screen.getByText('Only your 50% of it');
});

it('leads nowhere once another workspace is on screen', async () => {
  onTestFinished(() => setDisplayedWorkspace(null));
  const slow = Promise.withResolvers();
  const { press, router, toasts } = show(({ method }) => (method === 'POST' ? slow.promise : undefined));
  await press('Record the sale');
  setDisplayedWorkspace('firm');
  slow.resolve({ cash: { id: 'savings' } });
  await closed();
  expect(toasts).toEqual(['success: Loan is sold']);
  expect(router.push).not.toHaveBeenCalled();
});

it('leaves whoever has gone to another page meanwhile where they are', async () => {
  const figures = Promise.withResolvers<null>();
  const { press, router, onLanded } = show(({ method }) => (method === 'POST' ? { cash: null } : undefined));
  onLanded.mockReturnValue(figures.promise as never);
  await press('Record the sale');
  await waitFor(() => expect(onLanded).toHaveBeenCalled());
  cleanup();
  figures.resolve(null);
  await new Promise((settle) => setTimeout(settle, 50));
  expect(router.push).not.toHaveBeenCalled();
});
