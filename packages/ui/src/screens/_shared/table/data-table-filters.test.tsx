import { EnglishTexts } from '@orvelle/app-core/i18n/english-texts.tsx';
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { DataTableFilters, type DataTableFilterValues } from './data-table-filters.tsx';

afterEach(cleanup);

const optionsOf = (...values: string[]) => values.map((value) => ({ value, label: value.toUpperCase() }));
const filters = [
  { id: 'role', label: 'Role', options: optionsOf('all', 'admin') },
  { id: 'status', label: 'Status', options: optionsOf('open', 'closed'), defaultValue: 'open' },
];

async function open(value: DataTableFilterValues, triggerName: RegExp) {
  const report = vi.fn();
  render(
    <DataTableFilters
      filters={filters}
      value={value}
      onChangeAction={report}
      onClearAction={() => report('cleared')}
    />,
    { wrapper: EnglishTexts },
  );
  await userEvent.click(screen.getByRole('button', { name: triggerName }));
  await screen.findByRole('dialog', { name: 'Filters' });
  return report;
}

it('counts nothing at the defaults, and reports a choice with the other values', async () => {
  const report = await open({ status: 'open' }, /^Filters$/);
  expect(screen.queryByRole('button', { name: 'Clear all' })).toBeNull();

  await userEvent.click(screen.getByRole('combobox', { name: 'Role' }));
  await userEvent.click(await screen.findByRole('option', { name: 'ADMIN' }));
  expect(report.mock.calls.flat()).toEqual([{ status: 'open', role: 'admin' }]);
});

it('counts what differs, and clears to the defaults alone', async () => {
  const report = await open({ role: 'all', status: 'closed', stray: 'x' }, /^Filters\s*2$/);
  await userEvent.click(screen.getByRole('button', { name: 'Clear all' }));
  expect(report.mock.calls.flat()).toEqual([{ role: 'all', status: 'open' }, 'cleared']);
});
