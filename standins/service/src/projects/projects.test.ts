import { afterAll, expect, it } from 'vitest';
import { people } from '../people.ts';
import { startService } from '../service.ts';
import { signIn, type TestClient } from '../test-client.ts';

const service = await startService();
afterAll(service.close);

const projectsOf = async (client: TestClient) =>
  (await client.get<{ projects: { id: string; name: string }[] }>('/projects')).body.projects;
const reachableBy = async (client: TestClient) =>
  (await client.get<{ ids: string[] }>('/projects/reachable')).body.ids.sort();

it('gives a workspace its first project once, and lets only members reach its projects', async () => {
  const [nora, maja] = [await signIn(service, 'nora'), await signIn(service, 'maja')];
  expect(await reachableBy(nora)).toEqual([]);
  await projectsOf(nora);
  expect((await nora.post('/projects', { name: '  ' })).status).toBe(400);
  await nora.post('/projects', { name: ' Cabin ' });

  const shared = await projectsOf(maja);
  expect(shared).toMatchObject([{ name: 'My project', canManage: false }, { name: 'Cabin' }]);

  await nora.switchTo(people.nora.personalWorkspaceId);
  const own = await projectsOf(nora);
  expect(await reachableBy(nora)).toEqual([...shared, ...own].map(({ id }) => id).sort());
  expect(await reachableBy(maja)).toEqual(shared.map(({ id }) => id).sort());
});

it('writes only what is sent, refuses with a code, and deletes a project with its chats', async () => {
  const [jonas, maja] = [await signIn(service, 'jonas'), await signIn(service, 'maja')];
  const [first, cabin] = (await projectsOf(jonas)).map(({ id }) => `/projects/${id}`) as [string, string];
  const refused = (error: string) => ({ body: { error } });

  await jonas.put(cabin, { aiChangesWithoutApproval: true, logo: 'data:,' });
  await maja.put(cabin, { name: 'Hut' });
  expect(await maja.put(cabin, { aiChangesWithoutApproval: false })).toMatchObject(
    refused('PROJECT_SETTING_FORBIDDEN'),
  );
  expect((await projectsOf(maja))[1]).toMatchObject({
    name: 'Hut',
    logo: 'data:,',
    aiChangesWithoutApproval: true,
  });
  await maja.put(cabin, { logo: '' });
  expect((await projectsOf(maja))[1]).toMatchObject({ name: 'Hut', logo: null });
  expect((await (await signIn(service, 'emil')).put(cabin, { name: 'Mine' })).status).toBe(404);

  const projectId = cabin.split('/').at(-1);
  const threads = async () => (await jonas.get(`/ai/threads?projectId=${projectId}`)).body;
  await jonas.post('/ai/threads/one/title', { title: 'Roof', userText: 'Roof', projectId });
  expect(await threads()).toMatchObject({ threads: [{ id: 'one' }] });
  expect(await maja.delete(cabin)).toMatchObject(refused('PROJECT_DELETE_FORBIDDEN'));
  expect((await jonas.delete('/projects/none')).status).toBe(404);
  expect((await jonas.delete(cabin)).status).toBe(200);
  expect(await threads()).toEqual({ threads: [] });
  for (const path of [first, '/projects/none'])
    expect(await jonas.delete(path)).toMatchObject(refused('LAST_PROJECT'));

  for (let count = 1; count < 20; count++)
    expect((await jonas.post('/projects', { name: 'A' })).status).toBe(201);
  expect(await jonas.post('/projects', { name: 'A' })).toMatchObject(refused('PROJECT_LIMIT'));
});
