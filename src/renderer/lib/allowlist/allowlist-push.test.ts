import { afterEach, expect, it, vi } from 'vitest';
import type { ReachableProjectsResult } from '../projects/fetch-projects.ts';
import { type AllowlistPushDeps, createAllowlistMemo, pushWorkspaceAllowlist } from './allowlist-push.ts';
import { workspaceAllowlist } from './workspace-allowlist.ts';

const CABIN = 'cabin0001';
const BOAT = 'boat00001';

const ok = (...ids: string[]): ReachableProjectsResult => ({ outcome: 'ok', ids });
const listFor = (reachable: ReachableProjectsResult) =>
  workspaceAllowlist({ sessionResolved: true, signedIn: true, reachable });

afterEach(() => vi.restoreAllMocks());

function setUp() {
  const memo = createAllowlistMemo();
  const session = { sessionResolved: true, signedIn: true };
  const read = vi.fn(async () => ok(CABIN));
  const put = vi.fn(async (_ids: string[]) => true);
  const present = (): AllowlistPushDeps => ({
    ...session,
    refreshProjects: async () => {},
    fetchReachable: read,
    putWorkspaces: put,
    memo,
    present,
  });
  /** Starts a push and leaves its list on the way. */
  async function startSlowPush() {
    const started = Promise.withResolvers<void>();
    const answer = Promise.withResolvers<boolean>();
    put.mockImplementationOnce(() => {
      started.resolve();
      return answer.promise;
    });
    const done = pushWorkspaceAllowlist(present());
    await started.promise;
    return () => {
      answer.resolve(true);
      return done;
    };
  }
  const sent = () => put.mock.calls.map(([ids]) => ids);
  return { session, read, put, sent, startSlowPush, push: () => pushWorkspaceAllowlist(present()) };
}

it('sorts by character code, and leaves out and reports once what the runtime would refuse', () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  const reachable = ok(CABIN, 'CABIN0001', 'eight888', '123456789');
  listFor(reachable);
  expect(listFor(reachable)).toEqual(['123456789', 'CABIN0001', CABIN]);
  expect(report.mock.calls).toEqual([[expect.stringContaining('"eight888"')]]);
});

it('sends at most 500', () => {
  const report = vi.spyOn(console, 'error').mockImplementation(() => {});
  expect(listFor(ok(...Array.from({ length: 501 }, (_, n) => `project${100 + n}`)))).toHaveLength(500);
  expect(report).toHaveBeenCalledWith(expect.stringContaining('; 1 of yours are not covered.'));
});

it('sends a list once, never after a failed read, and the empty one for a refused session', async () => {
  const { session, read, sent, push } = setUp();
  await push();
  await push();
  read.mockResolvedValueOnce({ outcome: 'failed' }).mockRejectedValueOnce(new Error('offline'));
  await push();
  await push();
  expect(sent()).toEqual([[CABIN]]);
  read.mockResolvedValueOnce({ outcome: 'unauthorized' });
  await push();
  session.sessionResolved = false;
  await push();
  expect(sent()).toEqual([[CABIN], []]);
});

it('retires again until a runtime has taken it, and reads nothing for that', async () => {
  const { session, read, put, sent, push } = setUp();
  session.signedIn = false;
  put.mockResolvedValueOnce(false).mockRejectedValueOnce(new Error('refused'));
  for (let tick = 0; tick < 5; tick++) await push();
  expect(sent()).toEqual([[], [], []]);
  expect(read).not.toHaveBeenCalled();
});

it('drops a read that answers after the sign-out', async () => {
  const { session, read, sent, push } = setUp();
  const late = Promise.withResolvers<ReachableProjectsResult>();
  read.mockReturnValueOnce(late.promise);
  const overtaken = push();
  session.signedIn = false;
  await push();
  late.resolve(ok(CABIN));
  await overtaken;
  expect(sent()).toEqual([[]]);
});

it.each([
  ['sign-in', true, [[], [CABIN], [CABIN]]],
  ['sign-out', false, [[CABIN], [], []]],
])('corrects a list that crossed a %s by what holds now', async (_name, signedIn, lists) => {
  const { session, sent, push, startSlowPush } = setUp();
  session.signedIn = !signedIn;
  const arrive = await startSlowPush();
  session.signedIn = signedIn;
  await push();
  await arrive();
  expect(sent()).toEqual(lists);
});

it('never corrects a correction', async () => {
  const { read, put, sent, push, startSlowPush } = setUp();
  const arrive = await startSlowPush();
  read.mockResolvedValue(ok(BOAT));
  await push();
  put.mockImplementationOnce(() => push().then(() => true));
  await arrive();
  expect(sent()).toEqual([[CABIN], [BOAT], [BOAT], [BOAT]]);
});
