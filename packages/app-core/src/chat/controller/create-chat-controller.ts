import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';
import { shallow } from 'zustand/shallow';
import { type SessionSummary, toSummary } from '../sessions/chat-session-store.ts';
import { createControllerCore, ignore } from './controller-core.ts';
import type { ChatControllerDeps, ChatControllerInputs, ChatControllerResult } from './controller-types.ts';
import { createConversations } from './conversations.ts';
import { createModelChoice } from './model-choice.ts';
import { createPersistence } from './persistence.ts';
import { type Reaction, reaction } from './reaction.ts';
import { createTurns } from './turns.ts';

/** The one chat of a window. It does nothing before `start`. */
export function createChatController(deps: ChatControllerDeps) {
  const core = createControllerCore(deps, change);
  const { state } = core;
  const persistence = createPersistence(core);
  const turns = createTurns(core);
  const models = createModelChoice(core, persistence);
  const conversations = createConversations(core, persistence);
  const changes = createEmitter();

  const routeLanes = reaction(
    () => [state.namespace, state.activeSessionId, state.modelKey, state.reasoningEffort, state.options],
    () => {
      const { namespace, activeSessionId: sessionId, modelKey, reasoningEffort, options } = state;
      const contextWindow = options.contextWindowFor(modelKey);
      for (const lane of deps.backends.all)
        lane.setRoute({ namespace, sessionId, modelKey, reasoningEffort, contextWindow });
    },
  );

  /** After every change, in this order. */
  const reactions: readonly Reaction[] = [
    models.seedModel,
    conversations.watchWorkspace,
    routeLanes,
    conversations.watchSources,
    turns.trackStatus,
    models.followDefault,
    conversations.reloadList,
    conversations.followSurfaces,
    conversations.restore,
    persistence.persistSettledTurn,
    persistence.persistSnapshot,
    persistence.persistLeftTurn,
    turns.nameTaken,
    turns.watchRefusal,
    turns.catchUp,
    turns.drainQueue,
    persistence.reconcileCompaction,
  ];

  let isChanging = false;
  let isDirty = false;

  /** Changes nest. Only when the outermost has ended does anything react, so nothing sees half of one. */
  function change(apply: () => void) {
    isDirty = true;
    if (isChanging) return apply();
    isChanging = true;
    try {
      apply();
      while (isDirty && state.isLive) {
        isDirty = false;
        for (const each of reactions) each.check();
      }
    } finally {
      isChanging = false;
    }
    const next = compute();
    if (shallow(next, result)) return;
    result = next;
    changes.publish();
  }

  // These keep their identity while an answer streams.
  let derived: Pick<ChatControllerResult, 'currentSelection' | 'modelLabel' | 'noConnectedProviders'>;
  const deriveModel = reaction(
    () => [state.options, state.modelKey],
    () => {
      const { options, modelKey } = state;
      const currentSelection = options.selectionFor(modelKey);
      derived = {
        currentSelection,
        modelLabel: currentSelection && options.labelFor(modelKey),
        noConnectedProviders:
          options.loaded &&
          !options.catalogPending &&
          !options.hasCatalogFailed &&
          !options.providers.some(({ connected }) => connected),
      };
    },
  );

  let sessionSummaries: readonly SessionSummary[];
  const unstoredId = () => {
    const { activeSessionId: id, sessions } = state;
    return core.backend().messages.length > 0 && !sessions.some((listed) => listed.id === id) ? id : null;
  };
  const deriveRows = reaction(
    () => [state.sessions, unstoredId()],
    () => {
      const id = unstoredId();
      const rows = state.sessions.map(toSummary);
      sessionSummaries = id ? [{ id, title: '', updatedAt: Date.now(), titlePending: true }, ...rows] : rows;
    },
  );

  function compute(): ChatControllerResult {
    deriveModel.check();
    deriveRows.check();
    const backend = core.backend();
    return {
      ...models.actions,
      ...turns.actions,
      ...conversations.actions,
      ...derived,
      backendKind: core.lane(),
      backend,
      cloudBackend: core.backendOf('cloud'),
      localBackend: core.backendOf('local'),
      viewMessages: backend.messages,
      queuedMessages: state.queuedMessages,
      options: state.options,
      modelKey: state.modelKey,
      reasoningEffort: state.reasoningEffort,
      pickerOpen: state.pickerOpen,
      switchingLane: state.switchingLane,
      switchError: state.switchError,
      notStored: state.notStored,
      namespace: state.namespace,
      activeSessionId: state.activeSessionId,
      sessions: state.sessions,
      sessionSummaries,
    };
  }

  let result = compute();

  return {
    getState: () => result,
    subscribe: changes.subscribe,
    setInputs: ({ options, workspace }: ChatControllerInputs) => core.set({ options, ...workspace }),

    /** Answers what stops it: the lanes let go of their runs, and no step under way applies anything. */
    start() {
      const subscriptions = deps.backends.all.map((lane) => lane.subscribe(() => change(ignore)));
      core.set({ isLive: true });
      return () =>
        change(() => {
          state.isLive = false;
          for (const unsubscribe of subscriptions) unsubscribe();
          for (const each of reactions) each.cancel?.();
          conversations.leaveForGood();
          for (const backend of core.allBackends()) (backend.reset ?? backend.clear)();
        });
    },
  };
}
