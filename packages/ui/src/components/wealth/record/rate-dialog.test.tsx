import type { RateTarget } from '@orvelle/app-core/wealth/record/rate-target.ts';
import { screen } from '@testing-library/react';
import { expect, it } from 'vitest';
import { type Answerer, closed, field, refusal, showDialog } from '../test-dialog.tsx';
import { RateDialog } from './rate-dialog.tsx';

const FUND: RateTarget = {
  holdingId: 'fund',
  name: 'Fund',
  currency: 'EUR',
  debt: false,
  valueNative: '1000',
  yourSharePercent: '50',
  current: { percent: '2.100', source: 'ESTIMATED' },
};

const show = (target: Partial<RateTarget>, answer: Answerer) =>
  showDialog((state) => <RateDialog target={{ ...FUND, ...target }} {...state} />, answer);

const echo = (percent: string) => () => ({ understood: { rate: { percent } } });
const readBack: Answerer = ({ method }) =>
  method === 'GET' ? { facts: { expectedReturn: { percent: '3.25' } } } : { understood: {} };
const bodyless: Answerer = ({ method }) => (method === 'GET' ? Response.error() : new Response(''));

it.each([
  [false, '4,5', echo('4.5'), 'Saved: 4.5% a year'],
  [false, '0,00 %', echo('0'), 'Removed the rate on Fund'],
  [true, '0', echo('0'), 'Saved: 0% a year interest'],
  [false, '3.25', readBack, 'Saved: 3.25% a year'],
  [false, '4', bodyless, 'Saved what Fund earns'],
  [true, '4', bodyless, 'Saved the interest rate on Fund'],
])('names what was stored (debt %s, typed %j)', async (debt, typed, answer, words) => {
  const { fill, press, toasts, onLanded } = show({ debt }, answer);
  expect(screen.queryAllByRole('radiogroup')).toHaveLength(debt ? 0 : 1);
  await fill(debt ? 'Interest rate a year' : 'Percent a year', typed);
  await press('Save');
  await closed();
  expect(toasts).toEqual([`success: ${words}`]);
  expect(onLanded).toHaveBeenCalledOnce();
});

it('shows a refusal inside, and never takes a removal for the save before it', async () => {
  const answers = [refusal('Too high.'), refusal('Still too high.'), {}];
  const { fill, answerWith, press, reopen, writes, toasts } = show({}, () => answers.shift());
  screen.getByText('Now 2.1% a year, estimated');
  await fill('Percent a year', '900');
  await press('Save');
  expect((await screen.findByRole('alert')).textContent).toBe('Too high.');
  await answerWith('an amount');
  screen.getByText('What you get from your 50%');
  await fill('How much do you receive, in EUR?', ' 700 ');
  await answerWith('month');
  await press('Save');
  await press('Remove the rate');
  await reopen();

  const [{ idempotencyKey } = {}] = writes();
  expect(writes()).toEqual([
    { idempotencyKey, expectedAnnualReturn: '900' },
    { idempotencyKey, paysAmount: '700', paysEvery: 'month' },
    { idempotencyKey: expect.not.stringMatching(String(idempotencyKey)), expectedAnnualReturn: null },
  ]);
  expect(toasts).toEqual(['success: Removed the rate on Fund']);
  expect(field('Percent a year').value).toBe('');
  expect(screen.queryByRole('alert')).toBeNull();
});
