import { type OpenScreen, openScreen, type Stage, toasts } from '@orvelle/screen-tests/open-screen.tsx';
import { checkOut } from '@orvelle/service-standin/billing/test-checkout.ts';
import { act, screen, waitFor, within } from '@testing-library/react';
import { describe, expect, it } from 'vitest';

const balanceOn = ({ main }: OpenScreen) => main.findByRole('region', { name: 'Balance' });
const expectBalance = (app: OpenScreen, text: string | RegExp) =>
  waitFor(async () => expect((await balanceOn(app)).textContent).toMatch(text));
const asked = ({ requests }: OpenScreen, path: string) => requests.filter((request) => request.path === path);

describe('the billing page', () => {
  it('sends the buyer to the web, and tells each return on the page that has stayed open', async () => {
    const app = await openScreen('/settings/billing');
    const { main, user, service, bridge, goTo } = app;
    await expectBalance(app, /Auto top-up\$24\.18 available.*4\.18 of these reset/);
    await user.dblClick(main.getByRole('button', { name: 'Add funds' }));
    expect(bridge.shell.openExternal).toHaveBeenCalledExactlyOnceWith(
      expect.stringMatching(/\/settings\/billing$/),
    );

    const returnBy = (link: string) => goTo(link.replace('orvelle:/', ''));
    await returnBy(await checkOut(service, { person: 'nora', decision: 'cancel' }));
    await main.findByText('Checkout cancelled');
    await returnBy(await checkOut(service, { person: 'nora', amount: '10' }));
    await main.findByText('Payment successful!');
    expect(main.queryByText('Checkout cancelled')).toBeNull();
    await expectBalance(app, '$34.18');

    // A grant that is booked late is picked up without a press.
    await app.control.order('credit', { person: 'nora', amount: '-35' });
    await expectBalance(app, /-\$0\.82.*Balance owed/);
  });

  it('offers to read a balance again that could not be read', async () => {
    const app = await openScreen('/settings/billing?checkout=pending', {
      prepare: ({ control }) =>
        control.fault({ path: '/billing/status', effect: 'refuse', status: 500, times: 'always' }),
    });
    await app.main.findByText('We could not load your balance.');
    expect(app.main.queryByRole('region', { name: 'Balance' })).toBeNull();
    expect(asked(app, '/billing/auto-topup')).toEqual([]);
    await app.control.order('clear-faults');
    await app.user.click(app.main.getByRole('button', { name: 'Try again' }));
    await expectBalance(app, '$24.18');
  });

  it('shows a member two accounts, and only explains their "Add funds"', async () => {
    const app = await openScreen('/settings/billing', {
      as: 'maja',
      async prepare({ control }) {
        await control.order('empty-balance', { person: 'nora' });
        await control.fault({ path: '/billing/user-status', effect: 'answer', body: {} });
      },
    });
    expect((await app.main.findByRole('note')).textContent).toMatch(/Nora Lindqvist pays.*no balance left/);
    await expectBalance(app, /^Balanceunknown/);
    act(() => void window.dispatchEvent(new Event('focus')));
    await expectBalance(app, /\$0\.42.*Running low/);

    await app.user.dblClick(app.main.getByRole('button', { name: 'Add funds' }));
    await waitFor(() => expect(toasts()).toEqual([expect.stringContaining('Switch to a workspace you own')]));
    expect(app.bridge.shell.openExternal).not.toHaveBeenCalled();
    expect(asked(app, '/billing/auto-topup')).toEqual([]);
  });
});

describe('the history', () => {
  it('opens a run under its line, keeps it open over pages, and starts a filter on its first page', async () => {
    const app = await openScreen('/settings/billing/history');
    const { main, user } = app;
    await main.findByText('Showing 25 of 26');
    expect(main.getAllByRole('row')[1]!.textContent).toMatch(
      /UsageChat titleAI usage.*-< \$0\.01\$24\.18System/,
    );

    const toggle = main.getAllByRole('button', { name: 'Chat - 3 steps' })[0]!;
    await user.click(toggle);
    expect(document.activeElement).toBe(toggle);
    const steps = within(document.getElementById(toggle.getAttribute('aria-controls')!)!);
    expect(steps.getAllByText(/^-\$/).map((cell) => cell.textContent)).toEqual([
      '-$0.04',
      '-$0.11',
      '-$0.06',
    ]);

    await user.click(main.getByRole('button', { name: /next page/i }));
    await main.findByText('Showing 1 of 26');
    await user.click(main.getByRole('combobox', { name: 'Type' }));
    await user.click(await screen.findByRole('option', { name: 'Usage' }));
    await main.findByText('Showing 23 of 23');
    expect(`${asked(app, '/billing/history').at(-1)?.query}`).toBe('limit=25&offset=0&type=credit_usage');
    main.getByRole('table', { name: 'Steps in this run' });
  });

  it('opens an invoice, also for its PDF, and says when it cannot be had', async () => {
    const { main, user, control, bridge } = await openScreen('/settings/billing/history');
    async function choose(name: string) {
      await user.click(await main.findByRole('button', { name: 'Invoice' }));
      await user.click(await screen.findByRole('menuitem', { name }));
    }
    await control.fault({
      path: '/billing/invoice/*',
      effect: 'answer',
      body: { error: 'gone', url: 'https://x.example' },
    });
    await choose('View Invoice');
    await waitFor(() => expect(toasts()).toEqual(['Failed to fetch invoice']));
    await choose('Download PDF');
    await waitFor(() =>
      expect(bridge.shell.openExternal).toHaveBeenCalledExactlyOnceWith(
        expect.stringContaining('/billing/invoice?id=in_'),
      ),
    );
  });

  it('tells a failed read from having no transactions, also beside the lines it last read', async () => {
    const failReads = ({ control }: Stage) =>
      control.fault({ path: '/billing/history', effect: 'disconnect', times: 'always' });
    const app = await openScreen('/settings/billing/history', { prepare: failReads });
    const { main, user, control } = app;
    await waitFor(() => expect(toasts()).toEqual(['Failed to load transaction history']));
    expect(main.queryByText('No transactions yet')).toBeNull();
    await control.order('clear-faults');
    await user.click(main.getByRole('button', { name: 'Try again' }));
    await main.findByText('Showing 25 of 26');

    await failReads(app);
    act(() => void window.dispatchEvent(new Event('focus')));
    await main.findByText('Failed to load transaction history');
    main.getByText('Showing 25 of 26');
  });
});
