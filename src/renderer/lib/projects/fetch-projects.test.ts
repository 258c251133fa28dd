import { expect, it, vi } from 'vitest';
import { withAbort } from '../backend/abort.ts';
import { authFetch } from '../backend/auth-fetch.ts';
import { fetchProjectsFromApi, fetchReachableProjectIds } from './fetch-projects.ts';

vi.mock('../backend/auth-fetch.ts', () => ({ authFetch: vi.fn() }));

it.each([
  [200, '{"projects":[],"ids":[]}', 'ok'],
  [200, '{}', 'failed'],
  [200, 'null', 'failed'],
  [200, '{"projects":[', 'failed'],
  [401, '{}', 'unauthorized'],
  [403, '{"projects":[],"ids":[]}', 'failed'],
])('takes a %i with %s as "%s"', async (status, body, outcome) => {
  vi.mocked(authFetch).mockImplementation(async () => new Response(body, { status }));
  expect((await fetchProjectsFromApi()).outcome).toBe(outcome);
  expect((await fetchReachableProjectIds()).outcome).toBe(outcome);
});

it('gives up on a list that never comes', async () => {
  vi.mocked(authFetch).mockImplementation((_url, init) => withAbort(new Promise(() => {}), init!.signal!));
  expect(await fetchProjectsFromApi(1)).toEqual({ outcome: 'failed' });
});
