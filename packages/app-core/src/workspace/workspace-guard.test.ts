import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createOrganization } from './create-organization.ts';
import {
  displayedWorkspace,
  noteActiveWorkspaceRead,
  noteWorkspaceChanged,
  onWorkspaceChanged,
  setDisplayedWorkspace,
  switchWorkspaceHere,
  workspaceGuardedFetch,
} from './workspace-guard.ts';

const refusal = () => Response.json({ code: 'WORKSPACE_CHANGED' }, { status: 409 });
const listener = vi.fn();
onWorkspaceChanged(listener);

async function isReported(named: string | null) {
  listener.mockClear();
  const headers = named === null ? undefined : { 'x-workspace-id': named };
  expect(await noteWorkspaceChanged(refusal(), { headers })).toBe(true);
  return listener.mock.calls.length > 0;
}

beforeEach(() => setDisplayedWorkspace('home'));
afterEach(() => {
  setDisplayedWorkspace(null);
  listener.mockClear();
});

it('names the displayed workspace, reports the refusal, and leaves the body to the caller', async () => {
  const base = vi.fn(async (_input: unknown, _init?: RequestInit) => refusal());
  const request = new Request('https://service.example', { headers: { accept: 'text/plain' } });
  const response = await workspaceGuardedFetch(base)(request);
  expect(await response.json()).toEqual({ code: 'WORKSPACE_CHANGED' });
  expect(Object.fromEntries(new Headers(base.mock.calls[0]?.[1]?.headers))).toEqual({
    accept: 'text/plain',
    'x-workspace-id': 'home',
  });
  await vi.waitFor(() => expect(listener).toHaveBeenCalledOnce());
});

it.each([
  ['another code', Response.json({ code: 'CONFLICT' }, { status: 409 })],
  ['no JSON', new Response('<html>', { status: 409 })],
  ['another status', Response.json({ code: 'WORKSPACE_CHANGED' }, { status: 400 })],
])('takes an answer with %s for no such refusal', async (_what, response) => {
  expect(await noteWorkspaceChanged(response)).toBe(false);
  expect(listener).not.toHaveBeenCalled();
});

it('keeps quiet about its own switch until the screens have followed', async () => {
  await switchWorkspaceHere(async () => true, 'firm');
  expect([await isReported('home'), await isReported(null)]).toEqual([false, false]);
  setDisplayedWorkspace('firm');
  expect([await isReported('home'), await isReported('firm'), await isReported(null)]).toEqual([
    false,
    true,
    true,
  ]);
});

it('keeps quiet about a workspace that was shown on the way to another', async () => {
  const slow = Promise.withResolvers<boolean>();
  const switched = switchWorkspaceHere(() => slow.promise);
  setDisplayedWorkspace('firm');
  slow.resolve(true);
  await switched;
  expect(await isReported('firm')).toBe(false);
  setDisplayedWorkspace('home');
  expect(await isReported('home')).toBe(true);
});

it('reports again after a lost move into a new workspace that is on screen already', async () => {
  const organization = {
    async create() {
      setDisplayedWorkspace('firm');
      return { data: { id: 'firm' }, error: null };
    },
    setActive: () => Promise.reject(new Error('gone')),
    list: async () => ({ data: [] }),
    update: async () => {},
  };
  const readActive = () => void setTimeout(() => noteActiveWorkspaceRead(displayedWorkspace()));
  await createOrganization({ organization, $store: { notify: readActive } }, 'Firm', 'firm');
  await vi.waitFor(async () => expect(await isReported('firm')).toBe(true));
});

it('drops its mark when the session turns out to be where it was, but not while the switch runs', async () => {
  const slow = Promise.withResolvers<boolean>();
  const switched = switchWorkspaceHere(() => slow.promise, 'firm');
  noteActiveWorkspaceRead('home');
  expect(await isReported('home')).toBe(false);

  slow.resolve(true);
  await switched;
  noteActiveWorkspaceRead('home');
  expect(await isReported('home')).toBe(true);
});

it.each([
  ['was refused', () => switchWorkspaceHere(async () => false)],
  [
    'threw',
    () => expect(switchWorkspaceHere(() => Promise.reject(new Error('gone')))).rejects.toThrow('gone'),
  ],
  ['led to the workspace on screen', () => switchWorkspaceHere(async () => true, 'home')],
])('still reports after a switch that %s', async (_what, attempt) => {
  await attempt();
  expect(await isReported('home')).toBe(true);
});
