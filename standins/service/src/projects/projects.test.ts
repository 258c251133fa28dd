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
