import { afterAll, beforeAll, describe, expect, it } from 'vitest';
import { toasts, tryAgain } from '../harness/controls.ts';
import { launchSignedIn, type SignedIn } from '../harness/launch-signed-in.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';

const POLL_INTERVAL_MS = 30_000;

let app: SignedIn;

const bell = () => app.page.getByRole('button', { name: 'Open notifications' });
const dropdown = () => app.page.getByRole('dialog', { name: 'Notifications' });
const main = () => app.page.getByRole('main');
const listRows = () => main().getByRole('listitem');
const button = (name: string | RegExp) => main().getByRole('button', { name });
const unread = (count: number) =>
  app.page.getByText(`${count} unread`, { exact: true }).waitFor({ state: 'attached' });
const expectRows = (count: number) => expect.poll(() => listRows().count()).toBe(count);
const unseenAtService = async () =>
  (await app.client.get<{ count: number }>('/notifications/unseen-count')).body.count;

async function timesAtService() {
  const { body } = await app.client.get<{ items: { createdAt: string }[] }>('/notifications?limit=100');
  return body.items.map(({ createdAt }) => createdAt);
}
const timesInList = () =>
  listRows()
    .locator('time')
    .evaluateAll((times) => times.map((time) => time.getAttribute('datetime')));

async function openList() {
  app.goTo('/social');
  await main().getByRole('heading', { name: 'Notifications' }).waitFor({ state: 'detached' });
  app.goTo('/notifications');
  await expectRows(20);
  await button('Load more').waitFor();
}

async function dismiss(row: ReturnType<typeof listRows>) {
  await row.hover();
  await row.getByRole('button', { name: 'Dismiss' }).click();
}

describe('notifications', () => {
  beforeAll(async () => {
    app = await launchSignedIn('nora');
    await app.page.setViewportSize({ width: 1280, height: 820 });
    // With a clock of its own, the test decides when the page asks for news.
    await app.page.clock.install();
    await app.page.reload();
  });
  afterAll(() => app.close());

  it('marks all seen when the bell opens, and keeps the unseen look until it closes', async () => {
    await unread(2);
    expect(await bell().locator('+ span').textContent()).toBe('2');
    expect(await toasts(app.page, '').count()).toBe(0);

    await bell().click();
    await unread(0);
    expect(await unseenAtService()).toBe(0);
    expect(await dropdown().getByRole('listitem').count()).toBe(10);
    expect(await dropdown().locator('[data-seen=false]').count()).toBe(2);
    await lookAtBothSizes(app.page, 'notifications/bell');

    await app.page.keyboard.press('Escape');
    await dropdown().waitFor({ state: 'detached' });
    await bell().and(app.page.locator(':focus')).waitFor();
    await app.page.keyboard.press('Enter');
    await dropdown().getByText('Credits added', { exact: true }).waitFor();
    expect(await dropdown().locator('[data-seen=false]').count()).toBe(0);
    await dropdown().getByRole('link', { name: 'View all notifications' }).click();
    await expectRows(20);
  });

  it('toasts an arrival once though two surfaces poll, and opens it from the toast', async () => {
    await lookAtBothSizes(app.page, 'notifications/list');
    await app.control.order('notify', {
      person: 'nora',
      title: 'Rates changed',
      message:
        '<p>Don&#39;t miss it.</p><p>1 &lt; 2 &amp;amp; so on&hellip;</p><img src="x" onerror="document.title=1">',
      link: '/pricing?from=app',
    });
    await app.page.clock.fastForward(POLL_INTERVAL_MS);
    await unread(1);
    await toasts(app.page, 'Rates changed').hover();
    expect(await toasts(app.page, 'Rates changed').allInnerTexts()).toEqual([
      "Rates changed\nDon't miss it. 1 < 2 &amp; so on…\nView",
    ]);
    await expectRows(21);
    await lookAt(app.page, 'notifications/toast');

    await toasts(app.page, 'Rates changed').getByRole('button', { name: 'View' }).click();
    await main().getByRole('heading', { level: 1, name: 'Rates changed' }).waitFor();
    await unread(0);
    expect(await main().getByText("Don't miss it.").innerText()).toBe("Don't miss it.\n1 < 2 &amp; so on…");
    expect(await main().locator('img').count()).toBe(0);
  });

  it('opens a link on the web or in the application, as the router allows', async () => {
    await button('Open on the web').click();
    await expect
      .poll(() => app.records.map(({ detail }) => detail))
      .toContain(`${app.service.origin}/pricing?from=app`);

    await button('Back to notifications').click();
    await button(/^Bank connections in Denmark/).click();
    await button('Open on the web').waitFor();
    await lookAtBothSizes(app.page, 'notifications/detail');

    await button('Back to notifications').click();
    await button(/^Password changed/).click();
    await button('View details').click();
    await app.page.waitForURL(/#\/settings\/security$/);

    await openList();
    await button(/^Emil wants to be your friend/).click();
    await app.page.waitForURL(/#\/social\?tab=friends$/);
  });

  it('loses no row to a deletion or to the bell when more are loaded', async () => {
    await openList();
    await dismiss(listRows().first());
    await expectRows(19);
    await button('Load more').click();
    await expectRows(27);
    expect(await timesInList()).toEqual(await timesAtService());
    expect(await button('Load more').count()).toBe(0);
    // The keyboard goes on from the last row that it had seen.
    await listRows().nth(18).and(app.page.locator(':focus')).waitFor();

    await bell().click();
    await expectRows(10);
    await app.page.keyboard.press('Escape');
    await button('Load more').click();
    await expectRows(27);
    expect(await timesInList()).toEqual(await timesAtService());
  });

  it('keeps the keyboard in the list when it deletes a row', async () => {
    await listRows().first().getByRole('button', { name: 'Dismiss' }).focus();
    await app.page.keyboard.press('Enter');
    await expectRows(26);
    await listRows().first().and(app.page.locator(':focus')).waitFor();
  });

  it('says so when a read or a deletion fails, and recovers', async () => {
    await app.control.fault({ path: '/notifications/*', effect: 'disconnect', times: 'always' });
    await button(/^Berg & Söner left/).click();
    await main().getByText('Could not load this notification').waitFor();
    await lookAt(app.page, 'notifications/failed');
    await tryAgain(app.page, () => app.control.order('clear-faults'));
    await main()
      .getByText("Berg & Söner <office@berg.example> can no longer see the household's books.")
      .waitFor();

    const deleted = app.page.url().split('#')[1]!;
    await button('Delete notification').click();
    await button('Load more').waitFor();
    expect(await button(/^Berg & Söner left/).count()).toBe(0);
    app.goTo(deleted);
    await main().getByText('Notification not found').waitFor();
    await lookAt(app.page, 'notifications/not-found');

    await openList();
    await app.control.fault({ path: '/notifications/*', method: 'DELETE', effect: 'refuse', status: 500 });
    await dismiss(listRows().first());
    await toasts(app.page, 'Could not delete the notification').waitFor();
    expect(await listRows().count()).toBe(20);
  });
});
