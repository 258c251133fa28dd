import { afterAll, expect, it } from 'vitest';
import { people } from '../people.ts';
import { startService } from '../service.ts';
import { controlOf, createClient, signIn, type TestClient } from '../test-client.ts';
import type { ApiKey, KeyAccess } from './api-keys.ts';

const logged: string[] = [];
const service = await startService({ control: true, log: (line) => logged.push(line) });
const { sqlite } = service.database;
afterAll(service.close);

async function newKey(owner: TestClient, access?: Partial<KeyAccess>) {
  const { body } = await owner.post<{ id: string; key: string }>('/api-keys', { name: 'Script', ...access });
  return { ...body, program: createClient(service, body.key) };
}

const keysOf = async (owner: TestClient) =>
  (await owner.get<{ apiKeys: ApiKey[] }>('/api-keys')).body.apiKeys;

it('acts as its person in their own books until it is revoked, and is kept nowhere', async () => {
  const nora = await signIn(service);
  const { id, key, program } = await newKey(nora);
  expect(await keysOf(nora)).toMatchObject([{ start: key.slice(0, 10), enabled: true, lastRequest: null }]);

  const { body } = await program.get('/live/version');
  expect(body).toMatchObject({ scopes: [{ key: `workspace:${people.nora.personalWorkspaceId}` }] });
  expect((await (await signIn(service, 'jonas')).delete(`/api-keys/${id}`)).status).toBe(404);
  expect((await program.get('/wealth/portfolio')).status).toBe(200);

  await nora.delete(`/api-keys/${id}`);
  expect((await program.get('/wealth/portfolio')).status).toBe(401);
  const keys = await keysOf(nora);
  expect(keys).toMatchObject([{ enabled: false, lastRequest: expect.any(String) }]);
  expect(JSON.stringify([keys, logged, sqlite.prepare('SELECT * FROM api_key').all()])).not.toContain(
    key.slice(10),
  );
});

it('opens the assistant and the tools only where it was allowed to, and some routes never', async () => {
  const olga = await signIn(service, 'olga');
  const paths = [
    '/ai/models',
    '/%61i/models',
    '/mcp',
    '/auth/get-session',
    '/auth/admin/list-users',
    '/api-keys',
    '/admin/users',
  ];
  async function opened(access: Partial<KeyAccess>) {
    const { program } = await newKey(olga, access);
    const answers = await Promise.all(paths.map((path) => program.get(path)));
    return paths.filter((_, index) => answers[index]!.status !== 403);
  }
  expect(await opened({})).toEqual([]);
  expect(await opened({ ai: true })).toEqual(['/ai/models', '/%61i/models']);
  expect(await opened({ mcp: true })).toEqual(['/mcp']);

  const { program } = await newKey(olga, { ai: true, mcp: true });
  const { project } = (await program.post<{ project: { id: string } }>('/projects', { name: 'Own' })).body;
  expect(await program.put(`/projects/${project.id}`, { aiChangesWithoutApproval: true })).toMatchObject({
    status: 403,
    body: { error: 'PROJECT_SETTING_FORBIDDEN' },
  });
});

it('is refused while its person is banned, and once they are gone', async () => {
  const olga = await signIn(service, 'olga');
  const { program } = await newKey(await signIn(service, 'theo'));
  const status = async () => (await program.get('/billing/user-status')).status;
  await olga.post('/auth/admin/ban-user', { userId: 'theo', banExpiresIn: 3_600 });
  expect(await status()).toBe(401);
  await olga.post('/auth/admin/ban-user', { userId: 'theo', banExpiresIn: -1 });
  expect(await status()).toBe(200);
  await olga.post('/auth/admin/remove-user', { userId: 'theo' });
  expect(await status()).toBe(401);
});

it('counts active keys against one ceiling, and the day’s keys against the other', async () => {
  const emil = await signIn(service, 'emil');
  const create = async (name = 'One more') => (await emil.post('/api-keys', { name })).body;
  const revokeAll = async () =>
    Promise.all((await keysOf(emil)).map(({ id }) => emil.delete(`/api-keys/${id}`)));
  const createTen = () => Promise.all(Array.from({ length: 10 }, () => create()));
  await controlOf(service).order('clock', { now: '2027-06-01T08:00:00Z' });

  expect(await create('x'.repeat(101))).toMatchObject({
    error: 'The name is too long. Keep it to 100 characters.',
  });
  await createTen();
  expect(await create()).toMatchObject({ code: 'API_KEY_LIMIT', max: 10 });
  await revokeAll();
  await createTen();
  await revokeAll();
  expect(await create()).toMatchObject({ code: 'API_KEY_DAILY_LIMIT', max: 20 });
  await controlOf(service).order('clock', { now: '2027-06-02' });
  expect(await create()).toHaveProperty('key');
});
