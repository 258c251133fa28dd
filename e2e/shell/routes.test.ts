import { beforeAll, describe, expect, it } from 'vitest';
import { routeOf } from '../harness/controls.ts';
import { launchSignedIn, type SignedIn } from '../harness/launch-signed-in.ts';
import { lookAt, lookAtBothSizes } from '../harness/look.ts';
import { ENTRIES, litEntries, sidebarOf } from './frame.ts';

let app: SignedIn;

const heading = (name: string) =>
  app.page.getByRole('main').getByRole('heading', { name, level: 1, exact: true });
const notFound = () => heading('There is no such page');

/**
 * Opens a route by way of a page that does not exist, so that the screen before is not mistaken for the new
 * one.
 */
async function open(route: string) {
  app.goTo('/nowhere');
  await expect.poll(() => routeOf(app.page)).toBe('/nowhere');
  await notFound().waitFor();
  app.goTo(route);
}

describe('for the owner of a workspace', () => {
  beforeAll(async () => {
    app = await launchSignedIn('nora');
    await sidebarOf(app.page).waitFor();
    return app.close;
  });

  it('starts on the dashboard, with the focus on its heading and nothing before it', async () => {
    await expect.poll(() => routeOf(app.page)).toBe('/dashboard');
    await heading('Net worth').and(app.page.locator(':focus')).waitFor();
    await app.page.evaluate(() => history.back());
    await expect.poll(() => sidebarOf(app.page).getByRole('link').allTextContents()).toEqual(ENTRIES);
  });

  it.each([
    ['/dashboard', 'Dashboard'],
    ['/investments', 'Investments'],
    ['/spending', 'Spending'],
    ['/holdings', 'Holdings'],
    ['/holdings/h1', 'Holdings'],
    ['/social', 'Social'],
    ['/social/profile', 'Social'],
    ['/chat', 'Chat'],
    ['/notifications', undefined],
    ['/notifications/n1', undefined],
    ['/settings', 'Settings', 'General'],
    ['/settings/wealth', 'Settings', 'Wealth'],
    ['/settings/profile', 'Settings', 'Profile'],
    ['/settings/security', 'Settings', 'Security'],
    ['/settings/billing', 'Settings', 'Plan & billing'],
    ['/settings/billing/history', 'Settings', 'Plan & billing'],
    ['/settings/developers', 'Settings', 'Developers'],
    ['/settings/organization', 'Settings', 'Overview'],
    ['/settings/organization-activity', 'Settings', 'Activity'],
  ] as [string, string?, string?][])('%s has a screen, and lights %s', async (route, entry, section) => {
    const { page } = app;
    await open(route);
    await notFound().waitFor({ state: 'detached' });
    await expect.poll(() => page.getByRole('main').innerText()).not.toBe('');

    expect(await routeOf(page)).toBe(route);
    expect(await heading('Something went wrong.').count()).toBe(0);
    expect(await litEntries(page)).toEqual(entry ? [entry] : []);
    const sections = page
      .getByRole('navigation', { name: 'Settings navigation' })
      .locator('[aria-current=page]');
    expect(await sections.allTextContents()).toEqual(section ? [section] : []);
  });

  it.each([
    ['/agents', '/chat'],
    ['/settings/plan', '/settings/billing'],
    ['/account', '/settings/profile'],
    ['/account?tab=billing', '/settings/billing'],
    ['/account?tab=other', '/settings/profile'],
    ['/account/security', '/settings/security'],
    ['/organization', '/settings/organization'],
    ['/admin', '/dashboard'],
    ['/admin/users', '/dashboard'],
  ])('%s leads on to %s, and is no step of the way back', async (route, end) => {
    await open(route);
    await expect.poll(() => routeOf(app.page)).toBe(end);
    await app.page.evaluate(() => history.back());
    await expect.poll(() => routeOf(app.page)).toBe('/nowhere');
  });

  it.each(['/owners', '/project', '/admin-tools', '/dashboard/x'])(
    '%s is not found, and the way out leads to the dashboard',
    async (route) => {
      app.goTo(route);
      await notFound().waitFor();
      expect(await routeOf(app.page)).toBe(route);
      // By mouse, the next round would press at the same spot before anybody has seen that the page is another.
      await app.page.getByRole('link', { name: 'Go to the dashboard' }).press('Enter');
      await notFound().waitFor({ state: 'detached' });
      expect(await litEntries(app.page)).toEqual(['Dashboard']);
    },
  );

  it('has General settings that work, under a menu where the rail has no room', async () => {
    const { page } = app;
    await open('/nowhere');
    await lookAt(page, 'shell/not-found');
    await open('/settings');
    await page.getByRole('button', { name: 'Check for updates' }).click();
    await page.getByText('Updates are not available in this build').waitFor();
    await lookAtBothSizes(page, 'shell/general');

    await page.setViewportSize({ width: 800, height: 560 });
    await page.getByRole('button', { name: 'Settings navigation: General' }).click();
    await lookAt(page, 'shell/settings-menu');
    await page.getByRole('menuitem', { name: 'Developers' }).click();
    await page.getByRole('button', { name: 'Create Key' }).waitFor();
  });
});

describe('for an operator', () => {
  beforeAll(async () => {
    app = await launchSignedIn('olga');
    await sidebarOf(app.page).waitFor();
    return app.close;
  });

  it.each([
    ['/admin', 'Finance'],
    ['/admin/users', 'User Management'],
    ['/admin/organizations', 'Organization Management'],
    ['/admin/audit-logs', 'Audit Logs'],
    ['/admin/billing-logs', 'Billing Logs'],
    ['/admin/api-keys', 'API Keys'],
    ['/admin/announcements', 'Announcements'],
    ['/admin/emails', 'Emails'],
    ['/admin/feedback', 'Feedback'],
  ])('%s is the page "%s"', async (route, title) => {
    app.goTo(route);
    await heading(title).waitFor();
    expect(await litEntries(app.page)).toEqual(['Admin']);
  });
});
