import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import type { ComponentProps } from 'react';
import { toast } from 'sonner';
import { afterEach, expect, it, vi } from 'vitest';
import { createTestHost, watchReadsAgain } from '../test-host.tsx';
import { CadenceControl } from './cadence-control.tsx';
import { EvidenceWord } from './evidence-word.tsx';
import { FreshnessDot } from './freshness-dot.tsx';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const lastPriced = (on: string) => ({ kind: 'LAST_PRICED', on }) as const;

it.each<[Partial<ComponentProps<typeof FreshnessDot>>, string]>([
  [{ onConfirm() {} }, 'yesterday'],
  [{ freshness: 'due' }, 'yesterday'],
  [{ freshness: 'overdue', onConfirm() {} }, 'yesterdayStill correct'],
  [{ priceLine: lastPriced('2026-03-17') }, 'yesterdayLast price 3 days ago'],
  [
    { form: 'page', priceLine: lastPriced('2026-03-12') },
    'Value updated yesterday · last price Mar 12, 2026',
  ],
  [{ form: 'page', lastConfirmedOn: null }, 'unknown'],
])('a reading of %j says "%s"', (props, text) => {
  const { container } = render(
    <FreshnessDot freshness="fresh" lastConfirmedOn="2026-03-19" today="2026-03-20" {...props} />,
    { wrapper: createTestHost().wrapper },
  );
  expect(container.textContent).toBe(text);
});

it('explains where a value came from, unless the reader stated it', async () => {
  const { rerender } = render(<EvidenceWord evidence="STATED" />, { wrapper: createTestHost().wrapper });
  expect(screen.queryByRole('button')).toBeNull();
  rerender(<EvidenceWord evidence="MARKET" />);
  await userEvent.click(screen.getByRole('button', { name: 'market' }));
  expect(await screen.findAllByRole('listitem')).toHaveLength(5);
  expect(screen.getByRole('listitem', { current: true }).textContent).toBe('From a daily market price.');
});

it.each([
  ['Monthly', 30, { understood: { dueOn: '2026-04-19' } }, 'Apr 19, 2026'],
  ['Weekly', 7, { understood: {}, dueOn: '2026-03-27' }, 'Mar 27, 2026'],
  ['Default (365 days)', null, { understood: { dueOn: null } }, 'unknown'],
])('the reminder "%s" writes %s and says when it will ask', async (name, updateEveryDays, answer, when) => {
  const said = vi.spyOn(toast, 'success').mockReturnValue(1);
  const { wrapper, requests, queryClient } = createTestHost({
    answer: ({ method }) => (method === 'PATCH' ? answer : undefined),
  });
  const onChanged = watchReadsAgain(queryClient);
  const cadence = { source: 'holding', updateEveryDays: 14 };
  render(<CadenceControl holdingId="car" cadence={cadence} superclass="VEHICLE" />, {
    wrapper,
  });

  const select = screen.getByRole('combobox', { name: 'Update reminder' });
  await userEvent.click(select);
  await userEvent.click(await screen.findByRole('option', { name }));
  await waitFor(() => expect(onChanged).toHaveBeenCalledOnce());
  const sent = requests.find(({ method }) => method === 'PATCH');
  expect(sent?.body).toEqual({ idempotencyKey: expect.any(String), updateEveryDays });
  expect(said).toHaveBeenCalledWith(`We will ask again ${when}`);
  expect(select.textContent).toContain('Every 14 days');
});
