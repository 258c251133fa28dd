import { afterEach, expect, it, vi } from 'vitest';
import { createProjectStore, type ProjectStoreDeps } from './create-project-store.ts';
import type { ProjectsFetchResult } from './fetch-projects.ts';
import { activeProjectKey, projectsCacheKey } from './project-cache.ts';
import { NO_INPUTS, type ProjectStoreInputs, projectEntityKey } from './project-entity.ts';

const CABIN = { id: 'cabin0001', name: 'Cabin' };
const BOAT = { id: 'boat00001', name: 'Boat', logo: 'https://pictures.example/boat.png' };
const HOME = projectEntityKey('nora', 'home');
const AT_HOME = { ...NO_INPUTS, sessionResolved: true, userId: 'nora', orgId: 'home', orgsResolved: true };

const ok = (...projects: { id: string; name: string }[]) => ({ outcome: 'ok', projects }) as const;
const cacheOf = (...projects: unknown[]) => ({
  [projectsCacheKey(HOME)]: JSON.stringify({ v: 1, projects }),
});

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

function setUp(kept: Record<string, string> = {}, deps: Partial<ProjectStoreDeps> = {}) {
  const fetches: PromiseWithResolvers<ProjectsFetchResult>[] = [];
  const store = createProjectStore({
    projectScoped: true,
    projectsEnabled: true,
    multiTenant: true,
    fetchProjects() {
      const fetch = Promise.withResolvers<ProjectsFetchResult>();
      fetches.push(fetch);
      return fetch.promise;
    },
    storage: {
      getItem: (key) => kept[key] ?? null,
      setItem: (key, value) => void Object.assign(kept, { [key]: value }),
      removeItem: (key) => void delete kept[key],
    },
    ...deps,
  });
  /** Answers the newest fetch, or the one of this number, and gives the state after it. */
  async function answer(result: ProjectsFetchResult, index = -1) {
    fetches.at(index)?.resolve(result);
    await new Promise((resolve) => setTimeout(resolve));
    return store.getState();
  }
  store.updateInputs(AT_HOME);
  return { store, kept, fetches, answer };
}

it('reads, stores and fetches nothing in a build without projects', async () => {
  const { store, kept, fetches } = setUp(cacheOf(CABIN), { projectScoped: false });
  await store.refresh();
  store.clearPersisted();
  expect([store.getState().status, fetches, kept]).toEqual(['off', [], cacheOf(CABIN)]);
});

it.each<Partial<ProjectStoreInputs>>([
  { sessionResolved: false },
  { userId: null },
  { orgPending: true },
  { orgsResolved: false },
  { orgId: null, adoptionPending: true },
])('fetches nothing while %j', async (incomplete) => {
  const { store, fetches } = setUp();
  store.updateInputs({ ...AT_HOME, orgId: 'firm', ...incomplete });
  await store.refresh();
  expect([fetches.length, store.getState().entityKey]).toEqual([1, HOME]);
});

it('starts on the first project and caches the list, without storing a choice nobody made', async () => {
  const { store, kept, answer } = setUp();
  expect(store.getState().status).toBe('loading');
  expect(await answer(ok(CABIN, BOAT))).toMatchObject({ status: 'resolved', activeProjectId: CABIN.id });
  expect(kept).toEqual(cacheOf(CABIN, BOAT));
  store.setActiveProject('unlisted1');
  expect(kept[activeProjectKey(HOME)]).toBeUndefined();
  store.setActiveProject(CABIN.id);
  expect(kept[activeProjectKey(HOME)]).toBe(CABIN.id);
});

it('shows the cached list and choice at once, through an outage, and leaves a project that is gone', async () => {
  const { store, kept, answer } = setUp({ ...cacheOf(CABIN, BOAT), [activeProjectKey(HOME)]: BOAT.id });
  const cached = store.getState();
  expect(cached).toMatchObject({ status: 'resolved', projects: [CABIN, BOAT], activeProjectId: BOAT.id });
  expect(await answer({ outcome: 'failed' })).toBe(cached);
  void store.refresh();
  expect((await answer(ok(CABIN))).activeProjectId).toBe(CABIN.id);
  expect(kept[activeProjectKey(HOME)]).toBe(BOAT.id);
});

it.each([
  ['{"v":1,"projects":[]}', 'resolved'],
  ['{"v":1,"projects":[{"id":"cabin0001","name":"Cabin","logo":7}]}', 'resolved'],
  ['{"v":1,"projects":[{"id":"cabin0001","name":"Cabin"},{"id":"boat00001"}]}', 'loading'],
  ['{"v":1,"projects":[{"id":"../cabin","name":"Cabin"}]}', 'loading'],
  ['{"v":2,"projects":[]}', 'loading'],
  ['{"v":1', 'loading'],
  ['null', 'loading'],
])('starts from the cache %s as "%s"', (text, status) => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(setUp({ [projectsCacheKey(HOME)]: text }).store.getState().status).toBe(status);
});

it('recovers from a first read that throws', async () => {
  const { store, fetches, answer } = setUp();
  fetches[0]?.reject(new Error('offline'));
  await vi.waitFor(() => expect(store.getState().status).toBe('unavailable'));
  void store.refresh();
  expect((await answer(ok())).status).toBe('resolved');
});

it('asks again by itself for as long as there is no answer, and then no more', async () => {
  vi.useFakeTimers();
  const fetchProjects = vi.fn(async (): Promise<ProjectsFetchResult> => ({ outcome: 'failed' }));
  const { store } = setUp({}, { fetchProjects });
  await vi.advanceTimersByTimeAsync(25_000);
  expect([store.getState().status, fetchProjects.mock.calls.length]).toEqual(['unavailable', 3]);
  fetchProjects.mockResolvedValue(ok(CABIN));
  await vi.advanceTimersByTimeAsync(60_000);
  expect([store.getState().status, fetchProjects.mock.calls.length]).toEqual(['resolved', 4]);
});

it('keeps a choice that could not be stored', async () => {
  const refuse = () => {
    throw new Error('The storage is full');
  };
  const { store, answer } = setUp({}, { storage: { getItem: refuse, setItem: refuse, removeItem: refuse } });
  await answer(ok(CABIN, BOAT));
  store.setActiveProject(BOAT.id);
  void store.refresh();
  expect((await answer(ok(CABIN, BOAT))).activeProjectId).toBe(BOAT.id);
});

it('never takes a list of unusable ids for an empty one, and reports each id once', async () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const { store, kept, answer } = setUp(cacheOf(CABIN));
  const odd = { id: 'has-a-hyphen', name: 'Odd' };
  expect((await answer(ok(odd))).status).toBe('unavailable');
  expect(kept).toEqual(cacheOf(CABIN));
  void store.refresh();
  expect((await answer(ok(odd, BOAT))).projects).toEqual([BOAT]);
  expect(report.mock.calls).toEqual([[expect.stringContaining('Project ids "has-a-hyphen" cannot')]]);
});

it('drops the late answer of a workspace that has been left', async () => {
  const { store, kept, answer } = setUp();
  store.updateInputs({ ...AT_HOME, orgId: 'firm' });
  await answer(ok(BOAT));
  expect((await answer(ok(CABIN), 0)).projects).toEqual([BOAT]);
  expect(Object.keys(kept)).toEqual([projectsCacheKey(projectEntityKey('nora', 'firm'))]);
});

it('lets a refresh that was overtaken wait for the newer answer', async () => {
  const { store, answer } = setUp(cacheOf(CABIN));
  const entered = store.refresh().then(() => store.setActiveProject(BOAT.id));
  void store.refresh();
  await answer(ok(CABIN, BOAT), 1);
  await answer(ok(CABIN, BOAT), 2);
  await entered;
  expect(store.getState().activeProjectId).toBe(BOAT.id);
});

it('forgets the entity at a sign-out, late answer included, and returns at the next sign-in', async () => {
  const { store, kept, answer } = setUp({ ...cacheOf(CABIN), [activeProjectKey(HOME)]: CABIN.id });
  const running = store.refresh();
  store.clearPersisted();
  expect(await answer(ok(CABIN))).toMatchObject({ status: 'signed-out', projects: [] });
  await running;
  expect(kept).toEqual({});

  store.updateInputs({ ...AT_HOME, orgPending: true });
  await store.refresh(); // the mount's, which comes too early
  store.updateInputs(AT_HOME);
  expect((await answer(ok(CABIN))).status).toBe('resolved');
});

it('keeps the choice when the session merely ends', async () => {
  const { store, answer } = setUp(cacheOf(CABIN, BOAT));
  store.setActiveProject(BOAT.id);
  expect(await answer({ outcome: 'unauthorized' })).toMatchObject({ status: 'signed-out', projects: [] });
  store.updateInputs(AT_HOME);
  expect(store.getState().activeProjectId).toBe(BOAT.id);
});
