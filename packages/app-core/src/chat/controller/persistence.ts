// What is written while a turn runs, when it has settled, and after a compaction.
import { reconcileCompactedThread } from '@orvelle/ai/compaction.ts';
import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import type { ChatLane } from '../lanes/chat-lane.ts';
import { isRunBusy } from '../run-status.ts';
import { type ControllerCore, ignore } from './controller-core.ts';
import { inFlightStep, interruptedSnapshot } from './in-flight.ts';
import { reaction } from './reaction.ts';

type Write = [namespace: string, record: StoredChatSession, lane: ChatLane];

export type Persistence = ReturnType<typeof createPersistence>;

export function createPersistence(core: ControllerCore) {
  const { state, store } = core;
  let writeChain: Promise<unknown> = Promise.resolve();
  let pendingPersist: Promise<unknown> = Promise.resolve();
  let pendingProgress: Write | null = null;
  let progressStep = '';
  /** The conversation whose run goes on out of sight, because a chat of the other lane was opened. */
  let leftRunning: Write | null = null;
  /** Local turns that the runtime does not have yet. Read from there, a conversation would lack them. */
  const unwritten = new Map<string, StoredChatSession>();
  const reconciledRecapIds = new Set<string>();

  /** One at a time. A write that fails does not hold up the next. */
  function enqueueWrite<Outcome>(write: () => Promise<Outcome>) {
    const outcome = writeChain.then(write);
    writeChain = outcome.catch(ignore);
    return outcome;
  }

  function dropSnapshot() {
    pendingProgress = null;
    progressStep = '';
  }

  function triggers() {
    const { status, messages } = core.backend();
    return [status, messages, state.activeSessionId, state.modelKey, state.namespace, state.switchingLane];
  }

  const isWritable = () =>
    state.namespace !== '' && !state.switchingLane && core.backend().messages.length > 0;

  async function writeTurn(...[namespace, record, lane]: Write) {
    const outcome = await enqueueWrite(async () => {
      if (store.persistTurn) return store.persistTurn(namespace, record, lane);
      await store.save(namespace, record);
      return undefined;
    }).catch((error) => {
      // The service stores its own turns, and gets only the title from here.
      if (lane === 'local') core.set({ notStored: { what: 'turn' } });
      throw error;
    });
    if (state.notStored?.what === 'turn') core.set({ notStored: null });
    const title = outcome?.title;
    if (title && title !== record.title && state.isLive && !state.renamedIds.has(record.id))
      await store.rename(namespace, record.id, title);
  }

  function persist([namespace, record, lane]: Write, onFailure = ignore) {
    if (lane === 'local') unwritten.set(record.id, record);
    const written = writeTurn(namespace, record, lane).then(() => {
      if (unwritten.get(record.id) === record) unwritten.delete(record.id);
      void core.relistOrdered(namespace);
    }, onFailure);
    pendingPersist = pendingPersist.then(() => written);
  }

  const persistSettledTurn = reaction(triggers, (isCurrent) => {
    const { namespace, lastSavedSig: previous } = state;
    if (!isWritable() || core.isBusy() || core.signature() === previous) return;
    state.lastSavedSig = core.signature();
    dropSnapshot();
    persist([namespace, core.record(), core.lane()], () => {
      if (isCurrent()) state.lastSavedSig = previous;
    });
  });

  /** Nobody else stores it: the runtime does so only for a turn whose stream was closed. */
  function persistLeftTurn() {
    if (!leftRunning) return;
    const [namespace, record, lane] = leftRunning;
    const { status, messages } = core.backendOf(lane);
    const isTakenOver = lane === core.lane() || messages.length === 0;
    if (!isTakenOver && isRunBusy(status)) return;
    leftRunning = null;
    if (!isTakenOver) persist([namespace, { ...record, messages, updatedAt: Date.now() }, lane]);
  }

  const persistSnapshot = reaction(triggers, () => {
    if (!store.persistProgress || !isWritable() || !core.isBusy()) return;
    const step = `${state.activeSessionId}\0${inFlightStep(core.backend().messages)}`;
    if (step === progressStep) return;
    progressStep = step;
    const record = core.record();
    pendingProgress = [
      state.namespace,
      { ...record, messages: interruptedSnapshot(record.messages) },
      core.lane(),
    ];
    // Snapshots that pile up behind a slow write collapse into the newest.
    enqueueWrite(async () => {
      const write = pendingProgress;
      pendingProgress = null;
      if (write) await store.persistProgress?.(...write);
    }).catch(ignore);
  });

  /** The service replays what its thread holds, so a compacted conversation needs a thread of its own. */
  async function fileUnderFreshId(recapId: string) {
    const { namespace, visit } = state;
    const old = core.record();
    const freshId = crypto.randomUUID();
    let spareId: string = freshId;
    let hasFailed = false;
    const deleteSpare = () => store.delete(namespace, spareId);
    // Another chat was opened, or a turn went to the old thread: that one stays, and the copy goes.
    const isUntouched = () =>
      state.visit === visit && core.backend().messages === old.messages && !core.isBusy() && isWritable();
    await reconcileCompactedThread({
      isBusy: core.isBusy,
      stop: () => core.backend().stop(),
      writeFreshThread: () => store.save(namespace, { ...old, id: freshId }),
      switchActive() {
        if (!isUntouched()) return;
        spareId = old.id;
        core.change(() => {
          core.continueUnder(freshId);
          state.sessions = state.sessions.map((row) => (row.id === old.id ? { ...row, id: freshId } : row));
          state.lastSavedSig = core.signature();
        });
      },
      deleteOldThread: deleteSpare,
    })
      .catch(() => {
        hasFailed = true;
        // A copy whose answer was lost is stored all the same, and would be listed as a second chat.
        return deleteSpare();
      })
      .catch(ignore);
    if (spareId === freshId) {
      reconciledRecapIds.delete(recapId);
      if (hasFailed) await undoCompaction(namespace, old.id, isUntouched);
    }
    await core.relistOrdered(namespace);
  }

  /** The service goes on from the whole conversation, and after a reload it would be back. */
  async function undoCompaction(namespace: string, id: string, isUntouched: () => boolean) {
    const stored = await store.read(namespace, id).catch(() => null);
    if (!isUntouched()) return;
    core.change(() => {
      state.notStored = { what: 'compaction' };
      // Counted as compacted, or it would be tried again at once.
      if (stored) core.backend().restore(stored.messages, { compactedCount: stored.messages.length });
    });
  }

  const reconcileCompaction = reaction(triggers, () => {
    const { compaction } = core.deps;
    const headId = core.backend().messages[0]?.id ?? '';
    if (compaction?.lane !== core.lane() || !isWritable() || core.isBusy()) return;
    if (!headId.startsWith(compaction.summaryIdPrefix) || reconciledRecapIds.has(headId)) return;
    reconciledRecapIds.add(headId);
    void fileUnderFreshId(headId);
  });

  /** Before its lane is needed for another chat. The runtime stores nothing of a turn that is cancelled. */
  function stopLocalRun(namespace = state.namespace) {
    const { status, stop } = core.backendOf('local');
    if (!isRunBusy(status)) return;
    stop();
    const { messages } = core.backendOf('local');
    const cut = core.lane() === 'local' ? ([namespace, core.record(), 'local'] satisfies Write) : leftRunning;
    if (cut && messages.length > 0)
      persist([cut[0], { ...cut[1], messages, updatedAt: Date.now() }, 'local']);
  }

  return {
    persistSettledTurn,
    persistSnapshot,
    persistLeftTurn: { check: persistLeftTurn },
    reconcileCompaction,
    stopLocalRun,
    /** A conversation of which this window knows more than its store. */
    ownCopyOf(id: string): StoredChatSession | undefined {
      if (leftRunning?.[1].id !== id) return unwritten.get(id);
      return { ...leftRunning[1], messages: core.backendOf(leftRunning[2]).messages };
    },
    /** Before a conversation of that lane is shown. Answers whether the lane has it already, with its run. */
    makeRoom(lane: ChatLane, id: string): boolean {
      const isThere = leftRunning?.[1].id === id && isRunBusy(core.backendOf(lane).status);
      if (lane === 'local' && !isThere) stopLocalRun();
      if (lane !== core.lane())
        leftRunning = core.isBusy() ? [state.namespace, core.record(), core.lane()] : null;
      return isThere;
    },
    /** Before a delete or a move: a write that landed after it would bring the conversation back. */
    async settleWrites(id = state.activeSessionId) {
      if (leftRunning?.[1].id === id) core.backendOf(leftRunning[2]).clear();
      if (id === state.activeSessionId || id === pendingProgress?.[1].id) dropSnapshot();
      unwritten.delete(id);
      await Promise.all([pendingPersist, writeChain]);
    },
  };
}
