import { type OpenScreen, openScreen } from '@orvelle/screen-tests/open-screen.tsx';
import { screen, waitFor, within } from '@testing-library/react';
import { describe, expect, it } from 'vitest';

const NOT_REFRESHED = /could not be refreshed just now/;
const CAR = '/wealth/holdings/car';

const hero = () => document.querySelector('[data-slot=holding-hero]')?.textContent;

const streamIsOpen = ({ control }: OpenScreen) =>
  waitFor(async () => expect((await control.state()).openStreams).toBe(1));

const recordValue = ({ client }: OpenScreen, amount: string) =>
  client.post(`${CAR}/events`, { action: 'valuation', amount, idempotencyKey: amount });

describe('a holding whose figure is known to be outdated', () => {
  /** The page has shown 9,000, and has heard of a change to 4,000 since. */
  async function changeCarWhileAway() {
    const app = await openScreen('/holdings/car');
    await streamIsOpen(app);
    await recordValue(app, '9000');
    await waitFor(() => expect(hero()).toContain('9,000'));
    await app.goTo('/investments');
    await app.main.findByText('Estimated income');
    await recordValue(app, '4000');
    await waitFor(() =>
      expect(app.requests.filter(({ path }) => path === '/wealth/investments').length).toBeGreaterThan(1),
    );
    return app;
  }

  it('offers neither that figure nor a button while its read is slow', async () => {
    const { control, goTo } = await changeCarWhileAway();
    await control.fault({ path: CAR, effect: 'hold' });
    await goTo('/holdings/car');
    await waitFor(async () => expect((await control.state()).heldAnswers).toBe(1));
    expect(hero()).toBeUndefined();

    await control.order('release-answers');
    await waitFor(() => expect(hero()).toContain('4,000'));
  });

  it('is marked when its read is refused, until one succeeds', async () => {
    const { control, goTo, main, user } = await changeCarWhileAway();
    await control.fault({ path: CAR, effect: 'refuse', status: 500, times: 'always' });
    await goTo('/holdings/car');
    await waitFor(() => expect(hero()).toContain('9,000'));
    expect(main.getByText(NOT_REFRESHED)).toBeTruthy();

    await control.order('clear-faults');
    await user.click(main.getByRole('button', { name: 'Try again' }));
    await waitFor(() => expect(hero()).toContain('4,000'));
    expect(main.queryByText(NOT_REFRESHED)).toBeNull();
  });

  it.each([{ effect: 'hold' }, { effect: 'refuse', status: 500 }] as const)(
    'is no price for "Sold it" when the open page meets a $effect',
    async (fault) => {
      const app = await openScreen('/holdings/car');
      const { control, main, user, requests } = app;
      const reads = () => requests.filter(({ path }) => path === CAR).length;
      await streamIsOpen(app);
      await recordValue(app, '9000');
      await waitFor(() => expect(hero()).toContain('9,000'));
      await control.fault({ path: CAR, times: 'always', ...fault });
      const readsBefore = reads();
      await recordValue(app, '4000');
      await waitFor(() => expect(reads()).toBeGreaterThan(readsBefore));

      await user.click(main.getByRole('button', { name: /^More actions/ }));
      await user.click(await screen.findByRole('menuitem', { name: 'Sold it' }));
      const price = await screen.findByRole<HTMLInputElement>('textbox', { name: 'What did it sell for?' });
      expect(price.value).toBe('');

      await control.order('clear-faults');
      if (fault.effect === 'refuse') await recordValue(app, '4000.00');
      await waitFor(() => expect(price.value).toBe('4000'));
    },
  );

  /** Records a value whose answer is lost, and leaves a page that cannot read the holding any more. */
  async function loseValue({ control, main, user }: OpenScreen, path: string) {
    await control.fault({ path: `${path}/events`, effect: 'drop' });
    await user.click(await main.findByRole('button', { name: 'Record value' }));
    await user.type(await screen.findByRole('textbox', { name: 'Amount' }), '4000');
    const noFlows = screen.queryByRole('radio', { name: 'No' });
    if (noFlows) await user.click(noFlows);
    await user.click(screen.getByRole('button', { name: 'Record' }));
    await screen.findByText('That may have been saved');
    await control.fault({ path, effect: 'refuse', status: 500, times: 'always' });
    await user.click(screen.getByRole('button', { name: 'Cancel' }));
    await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
  }

  it('is no price for "Sold it" after a value whose answer was lost', async () => {
    const app = await openScreen('/holdings/car');
    await loseValue(app, CAR);
    await app.user.click(app.main.getByRole('button', { name: /^More actions/ }));
    await app.user.click(await screen.findByRole('menuitem', { name: 'Sold it' }));
    const price = await screen.findByRole<HTMLInputElement>('textbox', { name: 'What did it sell for?' });
    expect(price.value).toBe('');
    await app.control.order('clear-faults');
    await waitFor(() => expect(price.value).toBe('4000'));
  });

  it('is not what the next value is compared with, once that has been read', async () => {
    const app = await openScreen('/holdings/savings');
    await loseValue(app, '/wealth/holdings/savings');
    await app.user.click(app.main.getByRole('button', { name: 'Record value' }));
    const question = await screen.findByText(/^Did you add or take out money since/);
    const since = question.textContent;
    await app.control.order('clear-faults');
    await waitFor(() => expect(question.textContent).not.toBe(since));
  });
});

it('takes the page of a holding away once the holding is gone', async () => {
  const app = await openScreen('/holdings/car');
  await app.main.findByRole('button', { name: 'Record income' });
  await streamIsOpen(app);
  await app.control.fault({ path: CAR, effect: 'refuse', status: 404, times: 'always' });
  await recordValue(app, '1');
  await app.main.findByText('We could not load your holdings.');
  expect(app.main.queryByRole('button', { name: 'Record income' })).toBeNull();
});

it("shows the chart's failure, not another range's curve, also after a restart", async () => {
  const { control, user, goTo, queryClient, main } = await openScreen('/dashboard');
  const chart = async () => within(await screen.findByRole('region', { name: 'Net worth over time' }));
  const failure = async () => (await chart()).findByText('Nothing is lost. Try again in a moment.');
  await chart();
  await waitFor(() => expect(queryClient.isFetching()).toBe(0));

  await control.fault({ path: '/wealth/series', effect: 'refuse', status: 500, times: 'always' });
  await user.click((await chart()).getByRole('button', { name: '1Y' }));
  await failure();

  // Without the cache only this device's copy is left, which is that of the first range, a month.
  await goTo('/investments');
  await main.findByText('Estimated income');
  queryClient.removeQueries({ queryKey: ['wealth', 'series'] });
  await goTo('/dashboard');
  const notice = await failure();

  await control.order('clear-faults');
  await user.click((await chart()).getByRole('button', { name: 'Try again' }));
  await waitFor(() => expect(notice.isConnected).toBe(false));
});

it('neither draws nor stores a history whose points lack their day', async () => {
  const { control, goTo } = await openScreen('/investments');
  const body = { points: [{ netWorth: '5' }] };
  await control.fault({ path: '/wealth/series', effect: 'answer', body, times: 'always' });
  await goTo('/dashboard');
  await screen.findByText('Nothing is lost. Try again in a moment.');
  expect(Object.keys(localStorage).filter((key) => key.includes('lastKnown.series'))).toEqual([]);
});

it('lists what needs an update also where an older service answers with the bare list', async () => {
  const { control, goTo } = await openScreen('/investments');
  const body = [{ holdingId: 'car', name: 'Campervan', reason: 'MISSING_VALUE', side: 'ASSET' }];
  await control.fault({ path: '/wealth/incomplete', effect: 'answer', body, times: 'always' });
  await goTo('/dashboard');
  await screen.findByText('Campervan');
});

it('asks for the session, the settings and the stream once at the start', async () => {
  const app = await openScreen('/dashboard');
  await app.main.findByRole('region', { name: 'Net worth over time' });
  await streamIsOpen(app);
  const count = (route: string) => app.requests.filter(({ path }) => path === route).length;
  expect(['/auth/get-session', '/wealth/settings', '/live/stream'].map(count)).toEqual([1, 1, 1]);
});
