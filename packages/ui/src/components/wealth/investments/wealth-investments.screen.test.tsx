import { openScreen } from '@orvelle/screen-tests/open-screen.tsx';
import type { HoldingListPage } from '@orvelle/wealth/wire/holdings.ts';
import { screen, waitFor, within } from '@testing-library/react';
import { expect, it } from 'vitest';

const LOAN = 'Loan to Elin';

const needsRate = async () => within(await screen.findByRole('region', { name: 'Needs a rate' }));
const loanHasLeft = () =>
  waitFor(async () => expect((await needsRate()).queryByRole('link', { name: LOAN })).toBeNull());

it('keeps a typed rate through a refusal, and stores it at the next try', async () => {
  const { user, control, client } = await openScreen('/investments');
  await user.click((await needsRate()).getByRole('button', { name: /Add rate/, description: LOAN }));

  const body = { error: 'validation', message: 'The books are closed today.' };
  await control.fault({ method: 'PATCH', path: '/wealth/holdings/*', effect: 'refuse', status: 400, body });
  await user.type(await screen.findByRole('textbox'), '12{Enter}');
  await screen.findByText(body.message);

  await user.keyboard('{Enter}');
  await loanHasLeft();
  const { items } = (await client.get<HoldingListPage>('/wealth/holdings')).body;
  expect(items.find(({ name }) => name === LOAN)?.expectedReturn?.percent).toBe('12');
});

it('follows a rate that was given elsewhere', async () => {
  const { control, client } = await openScreen('/investments');
  await (await needsRate()).findByRole('link', { name: LOAN });
  await waitFor(async () => expect((await control.state()).openStreams).toBe(1));

  const change = { expectedAnnualReturn: '4', idempotencyKey: 'elsewhere' };
  expect((await client.patch('/wealth/holdings/loan-to-elin', change)).status).toBe(200);
  await loanHasLeft();
});

it('offers another try when the first read is refused', async () => {
  const { main, user, control } = await openScreen('/investments', {
    as: 'emil',
    prepare: ({ control }) =>
      control.fault({ path: '/wealth/investments', effect: 'refuse', status: 500, times: 'always' }),
  });
  const retry = await main.findByRole('button', { name: 'Try again' });

  await control.order('clear-faults');
  await user.click(retry);
  await main.findByText('Nothing to earn from yet');
});
