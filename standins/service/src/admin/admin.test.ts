import { WORKSPACE_HEADER } from '@orvelle/config/tenancy.ts';
import { dec, sumDecimals } from '@orvelle/wealth/decimal.ts';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { checkOut } from '../billing/test-checkout.ts';
import { FIRM_ID, HOUSEHOLD_ID, people } from '../people.ts';
import { type Service, startService } from '../service.ts';
import { controlOf, createClient, signIn, type TestClient } from '../test-client.ts';
import { accepted } from '../wealth/test-books.ts';
import type { assetsOf } from './assets.ts';
import type { userRowOf } from './user-rows.ts';

type User = ReturnType<typeof userRowOf>;
type Row = Record<string, string>;

let service: Service;
let olga: TestClient;
beforeEach(async () => {
  service = await startService({ control: true });
  olga = await signIn(service, 'olga');
});
afterEach(() => service.close());

const read = <Body>(path: string) => accepted(olga.get<Body>(`/admin${path}`));
const users = async (query: string) => (await read<{ users: User[] }>(`/users?${query}`)).users;
const userIds = async (query: string) => (await users(query)).map(({ id }) => id);
const account = async (id: string) => (await read<{ user: User }>(`/users/${id}`)).user;
const logs = async (path: string) => (await read<{ logs: Row[] }>(path)).logs;
const operate = (operation: string, body: object) => olga.post<Row>(`/auth/admin/${operation}`, body);
const count = (rows: string) => service.database.sqlite.prepare(`SELECT count(*) AS n FROM ${rows}`).get()?.n;

it('refuses what is not on its lists', async () => {
  const paths = [
    '/users?sortBy=email',
    '/users?searchField=id&searchValue=a',
    '/users?filterField=role&filterValue=true',
    '/users?limit=101',
    '/users?offset=-1',
    '/organizations?searchField=1)--&searchValue=a',
    '/api-keys?sortBy=hash',
    '/audit-logs?sortBy=timestamp&sortOrder=,(SELECT 1)',
    '/audit-logs?entityType=all',
    '/billing-logs?type=all',
  ];
  for (const path of paths) expect([path, (await olga.get(`/admin${path}`)).status]).toEqual([path, 400]);
  const userIds = Array.from({ length: 101 }, (_, index) => `user-${index}`);
  expect((await olga.post('/admin/users/bulk-delete', { userIds })).status).toBe(400);
  for (const path of ['/users/nobody', '/users/nobody/assets', '/organizations/none'])
    expect((await olga.get(`/admin${path}`)).status).toBe(404);
});

it('finds a text to the letter, in either case, and filters by ban and role', async () => {
  const { sqlite } = service.database;
  sqlite.exec(`UPDATE user SET name = 'Östen 100%_[a]*', banned = NULL, role = NULL WHERE id = 'emil'`);
  const named = (text: string) => userIds(`searchField=name&searchValue=${encodeURIComponent(text)}`);
  for (const text of ['östEN', '%', '_', '[a]', '*'])
    expect([text, await named(text)]).toEqual([text, ['emil']]);
  for (const text of ['?', 'N%a', "' OR 1 --"]) expect([text, await named(text)]).toEqual([text, []]);
  expect(await userIds('searchField=email&searchValue=@LINDQVIST.example')).toEqual(['jonas', 'nora']);

  await accepted(operate('ban-user', { userId: 'theo' }));
  expect(await users('filterField=banned&filterValue=true')).toContainEqual(
    expect.objectContaining({ id: 'theo', banned: true, banReason: null, banExpires: null }),
  );
  const active = await userIds('filterField=banned&filterValue=false&role=user&limit=100');
  expect(['emil', 'theo', 'olga'].map((id) => active.includes(id))).toEqual([true, false, false]);
});

it.each(['asc', 'desc'])('sorts all accounts by net worth, %s, with missing figures last', async (order) => {
  const query = `sortBy=netWorth&sortOrder=${order}`;
  const all = await users(`${query}&limit=100`);
  const figures = all.map(({ netWorthUsd }) => netWorthUsd);
  const known = figures.filter((figure) => figure !== null).sort((a, b) => dec(a).cmp(dec(b)));
  expect(known.length).toBeGreaterThan(1);
  expect(figures).toEqual([
    ...(order === 'asc' ? known : known.toReversed()),
    ...figures.filter((each) => !each),
  ]);
  expect(await userIds(`${query}&limit=2&offset=1`)).toEqual(all.slice(1, 3).map(({ id }) => id));
});

it('shows the books as their owner sees them, in lines that add up', async () => {
  const { workspaces, netWorthUsd } = await read<ReturnType<typeof assetsOf>>('/users/nora/assets');
  const { total, holdings } = workspaces.find(({ organizationId }) => organizationId === HOUSEHOLD_ID)!;
  const portfolio = await accepted(
    (await signIn(service)).get<{ netWorth: { base: string } }>('/wealth/portfolio'),
  );
  expect(total).toBe(portfolio.netWorth.base);
  const lines = holdings.map(({ side, value }) => dec(value ?? '0').times(side === 'LIABILITY' ? -1 : 1));
  expect(sumDecimals(lines).toFixed(2)).toBe(dec(total!).toFixed(2));
  expect(netWorthUsd).toBe((await account('nora')).netWorthUsd);
  // Jonas is only an editor of the household, so it doesn't count towards his own net worth.
  expect(dec((await account('jonas')).netWorthUsd!).lt(dec(netWorthUsd!).div(2))).toBe(true);
});

it('sets a balance by one entry that outlasts the lapse of a plan, and refuses what is no balance', async () => {
  const set = async (credits: unknown) => (await olga.put('/admin/users/nora/billing', { credits })).status;
  const before = (await account('nora')).credits;
  for (const credits of [-1, '5', null, 0.0000001, 1e21]) expect(await set(credits)).toBe(400);
  expect((await account('nora')).credits).toBe(before);

  expect([await set(30.1), await set(30.1)]).toEqual([200, 200]);
  expect(await logs('/billing-logs?entityId=nora&limit=2')).toMatchObject([
    { type: 'credit_adjustment', source: 'admin', creditsBefore: String(before), creditsAfter: '30.1' },
    { source: expect.not.stringMatching('admin') },
  ]);
  expect(await logs('/audit-logs?action=billing.credits_set&limit=1')).toMatchObject([
    { actorId: 'olga', actorType: 'admin', entityName: 'Nora Lindqvist' },
  ]);

  await set(1);
  await controlOf(service).order('clock', { now: new Date(Date.now() + 40 * 86_400_000).toISOString() });
  expect((await account('nora')).credits).toBe(1);
});

it('counts a purchase as revenue, and sorts the ledger by amounts as numbers', async () => {
  const { economics, credits } = await account('emil');
  await checkOut(service, { person: 'emil', amount: '10' });
  expect(await account('emil')).toMatchObject({
    credits: credits + 10,
    economics: { revenueUsd: economics.revenueUsd + 10, usedCredits: economics.usedCredits },
  });
  const amounts = (await logs('/billing-logs?sortBy=amount&sortOrder=desc&limit=100')).map(({ amount }) =>
    Number(amount),
  );
  expect(amounts).toEqual(amounts.toSorted((a, b) => b - a));
  expect(await logs('/billing-logs?entityType=organization')).toEqual([]);
});

it('removes with an account its own books, and leaves those that it shared, which keep their owner', async () => {
  const maja = await signIn(service, 'maja');
  const { body } = await olga.post('/admin/users/bulk-delete', {
    userIds: ['maja', 'maja', 'olga', 'nobody', 'nora'],
  });
  const reason = expect.any(String);
  expect(body).toMatchObject({ deleted: 1, failed: 1, refused: [{ reason }, { reason }] });
  for (const userId of ['olga', 'nora']) expect((await operate('remove-user', { userId })).status).toBe(400);
  expect(await read(`/organizations/${HOUSEHOLD_ID}`)).toMatchObject({ organization: { memberCount: 2 } });

  const nora = await signIn(service, 'nora');
  await accepted(
    nora.post('/auth/organization/remove-member', {
      memberIdOrEmail: people.jonas.email,
      organizationId: HOUSEHOLD_ID,
    }),
  );
  await accepted(operate('remove-user', { userId: 'nora' }));
  const gone = `('workspace-maja', 'workspace-nora', '${FIRM_ID}', '${HOUSEHOLD_ID}')`;
  expect([
    count(`organization WHERE id IN ${gone}`),
    count(`wealth_entry WHERE workspace_id IN ${gone}`),
  ]).toEqual([0, 0]);
  expect((await maja.get('/wealth/portfolio')).status).toBe(401);
  const deletions = await logs('/audit-logs?action=user.deleted');
  expect(deletions.map(({ entityId }) => entityId)).toEqual(['nora', 'maja']);
  deletions.push(...(await logs('/audit-logs?action=organization.deleted')));
  expect(JSON.stringify(deletions)).not.toMatch(/Lindqvist|Ahlberg|nora@|maja@/);
  // Invitations and changed roles had named the address long before.
  expect(count("audit_entry WHERE metadata LIKE '%nora@%' OR metadata LIKE '%maja@%'")).toBe(0);
});

it('deletes a workspace under its members, but never a Personal one', async () => {
  const nora = await signIn(service);
  expect((await olga.delete('/admin/organizations/workspace-nora')).status).toBe(403);
  const organizationIds = [HOUSEHOLD_ID, 'workspace-nora', 'none'];
  expect((await olga.post('/admin/organizations/bulk-delete', { organizationIds })).body).toEqual({
    deleted: 1,
    failed: 1,
    unmatched: 1,
  });
  expect(count(`member WHERE organizationId = '${HOUSEHOLD_ID}'`)).toBe(0);
  expect((await nora.get('/wealth/portfolio')).status).toBe(200);
  // The operator's own window may have been showing the deleted workspace.
  expect((await olga.get('/admin/organizations', { [WORKSPACE_HEADER]: HOUSEHOLD_ID })).status).toBe(200);
});

it('keeps the last operator, and writes down only the acts that happened', async () => {
  const stepDown = () => operate('set-role', { userId: 'olga', role: 'user' });
  expect(await stepDown()).toMatchObject({
    status: 400,
    body: { message: expect.stringContaining('last admin') },
  });
  expect((await operate('update-user', { userId: 'olga', data: { role: ['user'] } })).status).toBe(400);
  expect((await operate('ban-user', { userId: 'olga' })).status).toBe(400);

  await accepted(operate('set-role', { userId: 'maja', role: 'admin' }));
  await accepted(operate('ban-user', { userId: 'maja' }));
  expect((await stepDown()).status).toBe(400);
  await accepted(operate('unban-user', { userId: 'maja' }));
  expect((await logs('/audit-logs?limit=4')).map(({ action }) => action)).toEqual([
    'user.unbanned',
    'user.banned',
    'user.role_changed',
    'auth.login_success',
  ]);
  expect((await stepDown()).status).toBe(200);
});

it.each<[string, string, (own: string, other: string) => object]>([
  ['step down', '/auth/admin/set-role', (own) => ({ userId: own, role: 'user' })],
  ['demote each other', '/auth/admin/set-role', (_, other) => ({ userId: other, role: 'user' })],
  ['ban each other', '/auth/admin/ban-user', (_, other) => ({ userId: other })],
  ['remove each other', '/admin/users/bulk-delete', (_, other) => ({ userIds: [other] })],
])('keeps one of two operators who %s at once', async (_, path, bodyOf) => {
  const maja = await signIn(service, 'maja');
  await accepted(operate('set-role', { userId: 'maja', role: 'admin' }));
  // With two connections open, neither request has a head start.
  await Promise.all([olga.get('/admin/api-keys'), maja.get('/admin/api-keys')]);
  await Promise.all([olga.post(path, bodyOf('olga', 'maja')), maja.post(path, bodyOf('maja', 'olga'))]);
  expect(count(`user WHERE role = 'admin' AND banned IS NOT 1`)).toBe(1);
});

it("revokes anybody's key at once, and tells no more of it than its start", async () => {
  const { key } = (await (await signIn(service)).post<Row>('/api-keys', { name: 'Script' })).body;
  const holder = createClient(service, key);
  expect((await holder.get('/wealth/portfolio')).status).toBe(200);
  const { keys } = await read<{ keys: Row[] }>('/api-keys?sortBy=lastRequest&sortOrder=desc');
  expect(keys[0]).toMatchObject({ name: 'Script', ownerName: 'Nora Lindqvist', enabled: true });
  expect(JSON.stringify(keys)).not.toMatch(/[0-9a-f]{40}/);

  await olga.delete(`/admin/api-keys/${keys[0]!.id}`);
  expect((await holder.get('/wealth/portfolio')).status).toBe(401);
  expect(await read('/api-keys?limit=1')).toMatchObject({ keys: [{ name: 'Script', enabled: false }] });
});
