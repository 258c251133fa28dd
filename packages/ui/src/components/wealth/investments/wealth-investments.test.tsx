import type { InvestmentsSummary } from '@orvelle/wealth/wire/investments.ts';
import { act, cleanup, render, screen, waitFor, within } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { createTestHost, type TestRequest } from '../test-host.tsx';
import { WealthInvestmentsScreen } from './wealth-investments.tsx';

const STILL = {
  deltaBase: '0',
  deltaPercent: null,
  hasFlows: false,
  growthBase: null,
  contributedBase: null,
  withdrawnBase: null,
};

const summary = (differences: Partial<InvestmentsSummary> = {}): InvestmentsSummary => ({
  baseCurrency: 'EUR',
  hasInvestments: true,
  estimatedIncome: { perMonth: '0', perYear: '0', rated: 0 },
  averageReturn: { percent: null },
  needsRate: [],
  bySection: [],
  contributions: STILL,
  income: { points: [{ date: '2026-01-01', amount: '0' }], total: '0', events: 0, droppedEvents: 0 },
  ...differences,
});

const averaging = (percent: string) => summary({ averageReturn: { percent } });

function show(answer: (request: TestRequest) => unknown, role?: 'member') {
  const host = createTestHost({
    role,
    answer: (request) => (request.path === '/wealth/investments' ? answer(request) : undefined),
  });
  render(<WealthInvestmentsScreen />, { wrapper: host.wrapper });
  return host;
}

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

it.each([
  [{}, null],
  [{ deltaBase: null, hasFlows: true, growthBase: '5' }, null],
  [{ deltaBase: '-1200', deltaPercent: '-2.44', growthBase: '-1200' }, '-€1,200 (-2.4%) over this window'],
  [{ deltaBase: '25000', hasFlows: true }, '+€25k over this window'],
  [
    { hasFlows: true, growthBase: '-100', contributedBase: '100', withdrawnBase: '0' },
    'You added€100.00You took out€0.00The rest-€100',
  ],
])('calls a move growth only with recorded flows: %j', async (split, words) => {
  show(() => summary({ contributions: { ...STILL, ...split } }));
  await screen.findByText('Estimated income');
  const title = 'Growth vs. contributions';
  expect(screen.queryByRole('region', { name: title })?.textContent ?? null).toBe(words && title + words);
});

it('says what it does not know instead of showing zeros', async () => {
  const needsRate = [...'abcdefg'].map((id) => ({ id, name: id, valueBase: null }));
  show(() => summary({ needsRate, income: { ...summary().income, droppedEvents: 3 } }), 'member');
  expect((await screen.findByRole('banner')).textContent).toBe(
    'Estimated incomeTell it what your investments payAverage returnunknown7 without a rate',
  );
  screen.getByText('None of it could be counted');
  screen.getByText('3 payments could not be converted and are not counted.');

  const card = within(screen.getByRole('region', { name: 'Needs a rate' }));
  expect(card.getAllByRole('link')).toHaveLength(5);
  await userEvent.click(card.getByRole('button', { name: '2 more' }));
  expect(card.getAllByRole('link')).toHaveLength(7);
  await waitFor(() => expect(card.queryAllByRole('button', { name: /Add rate/ })).toEqual([]));
});

it('asks for the chosen range, and drops the late answer for the one before', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-02-29T12:00Z') });
  const late = Promise.withResolvers();
  const answers = [averaging('1'), late.promise, averaging('3')];
  const { requests } = show(() => answers.shift());
  await userEvent.click(await screen.findByRole('button', { name: '1Y' }));
  screen.getByText('1.0%');
  await userEvent.click(screen.getByRole('button', { name: 'All' }));
  await screen.findByText('3.0%');
  await act(async () => late.resolve(averaging('2')));
  screen.getByText('3.0%');
  expect(requests.map(({ query }) => String(query)).filter(Boolean)).toEqual([
    'from=2024-01-29&to=2024-02-29',
    'from=2023-02-28&to=2024-02-29',
    'to=2024-02-29',
  ]);
});

it('draws no income of one range under another that could not be read', async () => {
  const income = { points: [{ date: '2026-01-01', amount: '5' }], total: '5', events: 1, droppedEvents: 0 };
  const answers = [summary({ income }), undefined, summary()];
  show(() => answers.shift());
  await screen.findByText('€5.00 received, from 1 recorded payment.');
  await userEvent.click(screen.getByRole('button', { name: '1Y' }));
  await userEvent.click(await screen.findByRole('button', { name: 'Try again' }));
  await screen.findByText('No income recorded in this period');
  expect(screen.queryByText(/received/)).toBeNull();
});

it("never shows another workspace's figures, also when its own cannot be read", async () => {
  const answers = [averaging('1'), undefined, summary({ hasInvestments: false })];
  const { switchWorkspace } = show(() => answers.shift());
  await screen.findByText('1.0%');
  act(() => switchWorkspace('firm'));
  expect(screen.queryByText('1.0%')).toBeNull();
  await screen.findByText('We could not load your wealth');
  await userEvent.click(screen.getByRole('button', { name: 'Try again' }));
  await screen.findByText('Nothing to earn from yet');
});
