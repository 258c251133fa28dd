import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import type { ComponentProps } from 'react';
import { afterEach, expect, it } from 'vitest';
import { createTestHost } from '../../test-host.tsx';
import { AllocationCard } from './allocation-card.tsx';

const card = (props: Partial<ComponentProps<typeof AllocationCard>>) => (
  <AllocationCard asHeld={{}} lookThrough={{}} baseCurrency="EUR" {...props} />
);
const show = (props: Parameters<typeof card>[0]) =>
  render(card(props), { wrapper: createTestHost().wrapper });
const legend = () => screen.getAllByRole('listitem').map(({ textContent }) => textContent);

afterEach(cleanup);

it('looks through funds only while that changes the ring', async () => {
  const asHeld = { RETIREMENT: '300', CASH: '100' };
  const { rerender } = show({ asHeld, lookThrough: { CASH: '400' } });
  expect(legend()).toEqual(['Retirement€30075.0%', 'Cash€10025.0%']);
  await userEvent.click(screen.getByRole('switch', { name: 'Show what funds hold' }));
  expect(legend()).toEqual(['Cash€400100.0%']);

  rerender(card({ asHeld, lookThrough: asHeld }));
  expect(screen.queryByRole('switch')).toBeNull();
});

it.each([
  [{ CASH: '55', LIQUID: '20', SEMI: '19.9', LOCKED: '5.1' }, 'Mostly cash and liquid'],
  [{ ILLIQUID: '1' }, 'Mostly illiquid'],
  [{}, 'Your liquidity appears once you record something'],
])('sums up the liquidity %j', async (byLiquidity, line) => {
  show({ byLiquidity });
  await userEvent.click(screen.getByRole('button', { name: 'By liquidity' }));
  screen.getByText(line);
});

it.each([
  [true, "Awaiting today's rate for VND"],
  [undefined, 'Your allocation appears once you record something'],
])('with nothing to draw and holdings: %s, says so', (hasHoldings, line) => {
  show({ hasHoldings, awaitingCurrencies: ['VND'] });
  expect(screen.getByRole('region').textContent).toBe(`Allocation${line}`);
});
