import { type OpenScreen, openScreen, type Stage, toasts } from '@orvelle/screen-tests/open-screen.tsx';
import { signIn } from '@orvelle/service-standin/test-client.ts';
import { screen, waitFor, within } from '@testing-library/react';
import { expect, it } from 'vitest';

const openAt = (route: string, prepare?: (stage: Stage) => unknown) =>
  openScreen(route, { as: 'olga', prepare });

/** Adds accounts, which are then the newest ones. Each has a Personal workspace. */
const withGuests =
  (count: number) =>
  async ({ client }: Stage) => {
    for (let number = 1; number <= count; number++)
      await client.post('/auth/admin/create-user', {
        name: `Guest ${number}`,
        email: `guest${number}@guests.example`,
      });
  };

const dialog = async (name: string) => within(await screen.findByRole('dialog', { name }));
const isClosed = (name: string) => waitFor(() => expect(screen.queryByRole('dialog', { name })).toBeNull());
const rowOf = async ({ main }: OpenScreen, text: string) =>
  within((await main.findAllByText(text))[0]!.closest('tr')!);
const sent = ({ requests }: OpenScreen, path: string) => requests.filter((request) => request.path === path);
const lastQuery = (app: OpenScreen, path: string) => Object.fromEntries(sent(app, path).at(-1)!.query);
const isHeld = ({ control }: OpenScreen) =>
  waitFor(async () => expect((await control.state()).heldAnswers).toBe(1));

async function choose(app: OpenScreen, row: string, act: string) {
  await app.user.click((await rowOf(app, row)).getByRole('button', { name: /actions/i }));
  await app.user.click(await screen.findByRole('menuitem', { name: act }));
}

async function select({ user }: OpenScreen, name: string, option: string) {
  await user.click(await screen.findByRole('combobox', { name }));
  await user.click(await screen.findByRole('option', { name: option }));
}

async function fill({ user }: OpenScreen, field: HTMLElement, text: string) {
  await user.clear(field);
  await user.paste(text);
}

it('drops its ticks with every new view, deletes the rows that are ticked, and leaves a page that has emptied', async () => {
  const app = await openAt('/admin/users', withGuests(11));
  const { main, user } = app;
  const tick = async (name: string) => user.click((await rowOf(app, name)).getByRole('checkbox'));
  await main.findByText('Guest 1');
  await user.type(main.getByRole('searchbox'), '@guests');
  await main.findByText('0 of 11 row(s) selected');
  expect(lastQuery(app, '/admin/users')).toMatchObject({ searchValue: '@guests', searchField: 'email' });
  await select(app, 'Rows per page', '10');

  await tick('Guest 11');
  await user.click(main.getByRole('button', { name: 'Profit' }));
  await main.findByText('0 of 10 row(s) selected');
  expect(lastQuery(app, '/admin/users')).toMatchObject({ sortBy: 'profit', sortOrder: 'desc' });
  await tick('Guest 11');
  await user.click(main.getByRole('button', { name: 'Page 2' }));
  await main.findByText('0 of 1 row(s) selected');

  await tick('Guest 1');
  await user.click(main.getByRole('button', { name: 'Delete' }));
  const bulk = await dialog('Delete 1 Users');
  await fill(app, bulk.getByRole('textbox'), 'Delete 1');
  expect(bulk.getByRole('button', { name: 'Delete Users' })).toHaveProperty('disabled', true);
  await fill(app, bulk.getByRole('textbox'), 'delete 1');
  await user.keyboard('{Enter}');
  await isClosed('Delete 1 Users');
  await waitFor(() => expect(main.queryByLabelText('Page 2')).toBeNull());
  await main.findByText('0 of 10 row(s) selected');
  expect(main.queryByText('Guest 1')).toBeNull();
  await waitFor(() => expect(toasts()).toEqual(['1 items deleted successfully']));
});

it('lets a ban that lands after its dialog was dismissed leave the next opening alone', async () => {
  const app = await openAt('/admin/users');
  await app.control.fault({ path: '/auth/admin/ban-user', effect: 'hold' });
  await choose(app, 'Emil Sandberg', 'Ban User');
  await fill(app, (await dialog('Ban User')).getByLabelText('Ban Reason'), 'Spam ');
  await select(app, 'Ban Duration', '7 Days');
  await app.user.click(screen.getByRole('button', { name: 'Ban User' }));
  await screen.findByText('Banning...');
  await isHeld(app);
  await app.user.keyboard('{Escape}');
  await isClosed('Ban User');

  await choose(app, 'Theo Marsh', 'Ban User');
  const next = await dialog('Ban User');
  expect(next.getByLabelText('Ban Reason')).toHaveProperty('value', '');
  expect(next.queryByText('Banning...')).toBeNull();
  await app.control.order('release-answers');
  await waitFor(async () => (await rowOf(app, 'Emil Sandberg')).getByText('Banned'));
  await waitFor(() => expect(toasts()).toEqual(['User banned successfully']));

  await app.user.click(next.getByRole('button', { name: 'Ban User' }));
  await isClosed('Ban User');
  expect(sent(app, '/auth/admin/ban-user').map(({ body }) => body)).toEqual([
    { userId: 'emil', banReason: 'Spam ', banExpiresIn: 604_800 },
    { userId: 'theo' },
  ]);
});

it('keeps operators from banning themselves, and lets one step down only when there is another', async () => {
  const app = await openAt('/admin/users');
  await app.user.click(await app.main.findByText('Olga Reinholt'));
  const sheet = await dialog('User Details');
  for (const name of ['Ban User', 'Delete User'])
    expect(sheet.getByRole('button', { name })).toHaveProperty('disabled', true);
  await app.user.click(sheet.getByRole('button', { name: 'Change Role' }));
  await select(app, 'New Role', 'User');
  await app.user.click((await dialog('Change User Role')).getByRole('button', { name: 'Change Role' }));
  await waitFor(() =>
    expect(toasts()).toEqual(['You are the last admin. Give somebody else the role first.']),
  );
  expect(screen.getByRole('combobox', { name: 'New Role' }).textContent).toContain('User');

  await app.client.post('/auth/admin/set-role', { userId: 'maja', role: 'admin' });
  await app.user.click((await dialog('Change User Role')).getByRole('button', { name: 'Change Role' }));
  await waitFor(() => expect(app.location()).toBe('/dashboard'));
});

it('closes the console for somebody who is no operator any more, and opens it when the window returns', async () => {
  const app = await openAt('/admin/users');
  const give = async (role: string) =>
    (await signIn(app.service, 'nora')).post('/auth/admin/set-role', { userId: 'olga', role });
  await app.client.post('/auth/admin/set-role', { userId: 'nora', role: 'admin' });
  await app.main.findByText('Emil Sandberg');
  const entry = () => screen.queryByRole('link', { name: 'Admin' });
  expect(entry()).not.toBeNull();

  await give('user');
  await app.user.type(app.main.getByRole('searchbox'), 'Emil');
  await waitFor(() => expect(app.location()).toBe('/dashboard'));
  expect(entry()).toBeNull();

  await give('admin');
  window.dispatchEvent(new Event('focus'));
  await waitFor(() => expect(entry()).not.toBeNull());

  // A dialog of the console must not stay open over the page that follows either.
  await app.goTo('/admin/users');
  await choose(app, 'Emil Sandberg', 'Ban User');
  await give('user');
  await app.user.click((await dialog('Ban User')).getByRole('button', { name: 'Ban User' }));
  await waitFor(() => expect(app.location()).toBe('/dashboard'));
  await isClosed('Ban User');
});

it('goes by what is on record when the answer to an act was lost', async () => {
  const app = await openAt('/admin/users');
  const lose = (path: string) => app.control.fault({ path, effect: 'drop' });
  const isOff = (name: string) => waitFor(() => expect(app.main.queryByText(name)).toBeNull());

  await lose('/auth/admin/remove-user');
  await choose(app, 'Emil Sandberg', 'Delete User');
  await fill(app, (await dialog('Delete User')).getByRole('textbox'), 'emil@sandberg.example');
  await app.user.keyboard('{Enter}');
  await waitFor(() => expect(toasts()).toEqual(['User deleted successfully']));
  await isClosed('Delete User');
  await isOff('Emil Sandberg');

  await lose('/admin/users/bulk-delete');
  for (const name of ['Theo Marsh', 'Olga Reinholt'])
    await app.user.click((await rowOf(app, name)).getByRole('checkbox'));
  await app.user.click(app.main.getByRole('button', { name: 'Delete' }));
  await fill(app, (await dialog('Delete 2 Users')).getByRole('textbox'), 'delete 2');
  await app.user.keyboard('{Enter}');
  await waitFor(() =>
    expect(toasts()).toEqual([
      '1 items deleted successfully',
      '1 deleted, 1 failed',
      'User deleted successfully',
    ]),
  );
  await isClosed('Delete 2 Users');
  await isOff('Theo Marsh');
});

it('never arms the deletion of an account without an address', async () => {
  const app = await openAt('/admin/users', ({ control }) =>
    control.fault({
      path: '/admin/users',
      effect: 'answer',
      body: { users: [{ id: 'emil', name: 'Blank' }], total: 1 },
    }),
  );
  await choose(app, 'Blank', 'Delete User');
  expect((await dialog('Delete User')).getByRole('button', { name: 'Delete User' })).toHaveProperty(
    'disabled',
    true,
  );
});

it('shows a new balance in the sheet and in the ledger behind it, and reads the assets again only when asked', async () => {
  const app = await openAt('/admin/billing-logs?entityId=%20nora%20', ({ control }) =>
    control.fault({ path: '/admin/users/nora/assets', effect: 'refuse', status: 500 }),
  );
  await app.user.click((await app.main.findAllByText('Nora Lindqvist'))[0]!);
  expect(lastQuery(app, '/admin/billing-logs').entityId).toBe('nora');
  const sheet = await dialog('User Details');
  await app.user.click(await sheet.findByRole('button', { name: 'Try again' }));
  expect((await sheet.findByRole('region', { name: 'Lindqvist household' })).textContent).toMatch(
    /-€[\d,]+\.\d\d/,
  );

  await app.user.click(sheet.getByRole('button', { name: 'Edit Credits' }));
  const field = (await dialog('Edit Credits')).getByLabelText('New Credits');
  await fill(app, field, '-3');
  await app.user.keyboard('{Enter}');
  await waitFor(() => expect(toasts()).toEqual(['Failed to update credits']));
  await fill(app, field, '1,305');
  await app.user.keyboard('{Enter}');
  await screen.findByText('Enter a plain number, such as 1200 or 12.50.');
  await fill(app, field, '130,5');
  await app.user.keyboard('{Enter}');
  await sheet.findByText('$130.50');
  await app.main.findByText('An admin set the balance to $130.50');
  expect(sent(app, '/admin/users/nora/assets')).toHaveLength(2);
});

it('shows in the sheet that a ban is lifted, also when the account leaves the list of the banned', async () => {
  const app = await openAt('/admin/users', ({ client }) =>
    client.post('/auth/admin/ban-user', { userId: 'emil' }),
  );
  await app.main.findByText('Emil Sandberg');
  await app.user.click(app.main.getByRole('button', { name: 'Filters' }));
  await select(app, 'Status', 'Banned');
  await waitFor(() => expect(app.main.queryByText('Olga Reinholt')).toBeNull());
  await app.user.click(await app.main.findByText('Emil Sandberg'));
  const sheet = await dialog('User Details');
  await app.user.click(sheet.getByRole('button', { name: 'Unban User' }));
  await app.user.click((await dialog('Unban User')).getByRole('button', { name: 'Unban User' }));
  await sheet.findByRole('button', { name: 'Ban User' });
  await app.main.findByText('No users found');
});

const creditsOf = async ({ client }: Awaited<ReturnType<typeof openAt>>, id: string) =>
  Number((await client.get<{ user: { credits: string } }>(`/admin/users/${id}`)).body.user.credits);

it('asks before it replaces a balance to which money was added meanwhile', async () => {
  const app = await openAt('/admin/users');
  await app.user.click(await app.main.findByText('Nora Lindqvist'));
  await app.user.click((await dialog('User Details')).getByRole('button', { name: 'Edit Credits' }));
  const form = await dialog('Edit Credits');
  await fill(app, form.getByLabelText('New Credits'), '20');
  await app.client.put('/admin/users/nora/billing', { credits: 77 });
  await app.user.keyboard('{Enter}');
  await form.findByText('The balance has changed to $77.00 meanwhile. Save again to replace it.');
  expect(await creditsOf(app, 'nora')).toBe(77);
  await app.user.keyboard('{Enter}');
  await waitFor(async () => expect(await creditsOf(app, 'nora')).toBe(20));
});

it("shows the operator's own new balance in the sidebar too", async () => {
  const app = await openAt('/admin/users');
  await app.user.click(await app.main.findByText('Olga Reinholt'));
  await app.user.click((await dialog('User Details')).getByRole('button', { name: 'Edit Credits' }));
  await fill(app, (await dialog('Edit Credits')).getByLabelText('New Credits'), '41');
  await app.user.keyboard('{Enter}');
  await within(document.querySelector('[data-slot=sidebar]')!).findByText('$41.00');
});

it('stays in the console when the workspace in which the window stands is deleted', async () => {
  const app = await openAt('/admin/organizations', ({ client }) =>
    client.post('/auth/organization/create', { name: 'Choir', slug: 'choir' }),
  );
  await screen.findByRole('button', { name: /Choir/ });
  await choose(app, 'Choir', 'Delete Organization');
  await fill(app, (await dialog('Delete Organization')).getByRole('textbox'), 'Choir');
  await app.user.keyboard('{Enter}');
  await waitFor(() => expect(screen.queryAllByText('Choir')).toEqual([]));
  await screen.findByText('0 of 10 row(s) selected');
  expect(app.location()).toBe('/admin/organizations');
});

it('drops the late reload of one account once the sheet shows another', async () => {
  const app = await openAt('/admin/audit-logs', ({ client }) =>
    Promise.all(['emil', 'theo'].map((userId) => client.post('/auth/admin/ban-user', { userId }))),
  );
  await app.user.click(await app.main.findByText('Emil Sandberg'));
  const sheet = await dialog('User Details');
  sheet.getByText('Permanent');
  await app.control.fault({ path: '/admin/users/emil', effect: 'hold' });
  await app.user.click(sheet.getByRole('button', { name: 'Unban User' }));
  await app.user.click((await dialog('Unban User')).getByRole('button', { name: 'Unban User' }));
  await isHeld(app);
  await isClosed('Unban User');
  await app.user.click(sheet.getByRole('button', { name: 'Close' }));
  await isClosed('User Details');

  await app.user.click(app.main.getByText('Theo Marsh'));
  const next = await dialog('User Details');
  await app.control.order('release-answers');
  // Once this later request is answered, the released answer has arrived too.
  await app.client.get('/admin/users/theo');
  await app.user.click(next.getByRole('button', { name: 'Revoke Sessions' }));
  (await dialog('Revoke User Sessions')).getByText(/all sessions for Theo Marsh\?/);
  next.getByText('theo@marsh.example');
});

it('reports what a bulk deletion of workspaces really did', async () => {
  const app = await openAt('/admin/organizations');
  async function deleteAll(count: number) {
    await app.user.click(app.main.getByRole('checkbox', { name: 'Select all' }));
    await app.user.click(app.main.getByRole('button', { name: 'Delete' }));
    await fill(app, (await dialog(`Delete ${count} Organizations`)).getByRole('textbox'), `delete ${count}`);
    await app.user.keyboard('{Enter}');
  }
  await select(app, 'Search in', 'Slug');
  await app.client.post('/auth/organization/create', {
    name: 'Choir',
    slug: 'org-emil',
    keepCurrentActiveOrganization: true,
  });
  await fill(app, app.main.getByRole('searchbox'), '-emil');
  await app.main.findByText('0 of 2 row(s) selected');

  await deleteAll(2);
  await isClosed('Delete 2 Organizations');
  await waitFor(() => expect(toasts()).toEqual(['1 items deleted successfully', '1 deleted, 1 failed']));
  await app.main.findByText('0 of 1 row(s) selected');
  await deleteAll(1);
  await waitFor(() => expect(toasts()[0]).toBe('Failed to delete items'));
  expect((await dialog('Delete 1 Organizations')).getByRole('textbox')).toHaveProperty('value', 'delete 1');
});

it('revokes a key under its own name and its holder’s', async () => {
  const app = await openAt('/admin/api-keys');
  await choose(app, 'Year-end export', 'Revoke');
  const question = await dialog('Revoke API Key');
  question.getByText(/Year-end export \w+\.\.\. - Held by: Maja Ahlberg$/);
  await app.user.click(question.getByRole('button', { name: 'Revoke Key' }));
  await waitFor(async () => (await rowOf(app, 'Year-end export')).getByText('Revoked'));
  expect((await rowOf(app, 'Year-end export')).queryByLabelText('Row actions')).toBeNull();
});

it.each([
  ['users', 'No users found'],
  ['organizations', 'No organizations found'],
  ['audit-logs', 'No audit logs found'],
  ['billing-logs', 'No billing logs found'],
  ['api-keys', 'No API keys found'],
])('tells that the %s could not be read from "%s"', async (list, emptyText) => {
  const path = `/admin/${list}`;
  const { main, user, control } = await openAt(path, ({ control }) =>
    control.fault({ path, effect: 'refuse', status: 500, times: 'always' }),
  );
  await main.findByText('Failed to load data');
  expect([main.queryByText(emptyText), toasts()]).toEqual([null, ['Failed to load data']]);
  await control.order('clear-faults');
  await user.click(main.getByRole('button', { name: 'Try again' }));
  await waitFor(() => expect(main.queryByText('Failed to load data')).toBeNull());
  await main.findByText(/^Showing [1-9]|^0 of [1-9]/);
});
