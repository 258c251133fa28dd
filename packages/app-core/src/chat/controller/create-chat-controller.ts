import { createStore } from 'zustand';
import { shallow } from 'zustand/shallow';
import { EARLY_DRAFT, moveChatDraft } from '../chat-drafts.ts';
import { attachmentRules } from '../models/model-options.ts';
import { type SessionSummary, toSummary } from '../sessions/chat-session-store.ts';
import { createControllerCore, ignore } from './controller-core.ts';
import type { ChatControllerDeps, ChatControllerInputs, ChatControllerResult } from './controller-types.ts';
import { createConversations } from './conversations.ts';
import { createModelChoice } from './model-choice.ts';
import { createOtherDevices } from './other-devices.ts';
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
  const otherDevices = createOtherDevices(core, persistence, conversations);

  const choices = () => ({
    namespace: state.namespace,
    projectId: state.projectId,
    sessionId: state.activeSessionId,
    modelKey: state.modelKey,
    reasoningEffort: state.reasoningEffort,
    webSearch: state.webSearchAnswer,
  });
  const routeLanes = reaction(
    () => [state.options, ...Object.values(choices())],
    () => {
      const route = { ...choices(), contextWindow: state.options.contextWindowFor(state.modelKey) };
      for (const lane of deps.backends.all) lane.setRoute(route);
    },
  );

  /**
   * These are checked after every change. Their order matters only here:
   * - `watchWorkspace` comes before `persistSettledTurn`, which would store what is still unstored of the
   *   workspace that was left in the new one.
   * - `reloadList` comes before `restore`, which waits for the list that is being read.
   * - `trackStatus` comes before `drainQueue`: a run that has ended makes the next queued turn due.
   * - `watchRefusal` comes before `dropAnswered`: the turn that it puts back into the queue may have its
   *   answer.
   */
  const reactions: readonly Reaction[] = [
    models.seedModel,
    conversations.watchWorkspace,
    routeLanes,
    conversations.watchSources,
    otherDevices.watchWindow,
    turns.trackStatus,
    turns.resumeQueue,
    models.followDefault,
    conversations.reloadList,
    conversations.followSurfaces,
    conversations.restore,
    persistence.persistSettledTurn,
    persistence.persistSnapshot,
    persistence.persistLeftTurn,
    turns.nameConversation,
    turns.watchRefusal,
    conversations.takeReturned,
    turns.dropAnswered,
    otherDevices.followRefusal,
    turns.drainQueue,
    persistence.reconcileCompaction,
    models.discoverVendor,
  ];

  let isChanging = false;
  let isDirty = false;

  /** Changes can nest. Reactions run when the outermost has ended, so none of them sees half a change. */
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
    if (!shallow(next, store.getState())) store.setState(next, true);
  }

  function modelFacts() {
    const { options, modelKey } = state;
    const lane = core.lane();
    const isCloud = lane === 'cloud';
    const currentSelection = options.selectionFor(modelKey);
    return {
      ...attachmentRules(modelKey, options),
      currentSelection,
      contextWindow: options.contextWindowFor(modelKey),
      modelLabel: currentSelection && options.labelFor(modelKey),
      noConnectedProviders:
        options.loaded &&
        !options.catalogPending &&
        !options.hasCatalogFailed &&
        !options.providers.some(({ connected }) => connected),
      useLocalRunner: !isCloud,
      analyticsLane: lane,
      spendsCredits: isCloud,
      compactAvailable: isCloud,
      webSearchAvailable: isCloud && deps.webSearch !== undefined,
    };
  }

  // Computed only for another model or other options. A new object with each word would redraw the surfaces.
  let facts: ReturnType<typeof modelFacts>;
  const deriveModel = reaction(
    () => [state.options, state.modelKey],
    () => {
      facts = modelFacts();
    },
  );

  let sessionSummaries: readonly SessionSummary[];
  const unlistedId = () => {
    const { activeSessionId: id, sessions } = state;
    return core.backend().messages.length > 0 && !sessions.some((listed) => listed.id === id) ? id : null;
  };
  const deriveRows = reaction(
    () => [state.sessions, unlistedId()],
    () => {
      const id = unlistedId();
      const rows = state.sessions.map((session) => ({
        ...toSummary(session),
        isOnCli: deps.prefs.classifyBackend(session.modelKey) === 'local',
      }));
      sessionSummaries = id ? [{ id, title: '', updatedAt: Date.now(), titlePending: true }, ...rows] : rows;
    },
  );

  function compute(): ChatControllerResult {
    deriveModel.check();
    deriveRows.check();
    const backend = core.backend();
    const cloudBackend = core.backendOf('cloud');
    return {
      // This also copies members that only the controller reads. The type hides them from the surfaces.
      ...state,
      ...facts,
      sessionSummaries,
      backend,
      cloudBackend,
      localBackend: core.backendOf('local'),
      viewMessages: backend.messages,
      canCompact: cloudBackend.canCompact ?? false,
      waitsFor: core.waitsFor(),
      webSearch: state.webSearchAnswer ?? state.options.webTools,
      mentionSource: facts.useLocalRunner ? state.mentionSource : undefined,
      sendDisabled: state.namespace === '',
    };
  }

  const store = createStore(compute);

  return {
    ...store,
    ...models.actions,
    ...turns.actions,
    ...conversations.actions,
    compactHistory: () => core.backendOf('cloud').compact(),
    setInputs: ({ workspace, ...inputs }: Partial<ChatControllerInputs>) =>
      core.set({ ...inputs, ...workspace }),

    /**
     * Returns the function that stops the controller. The lanes then let go of their runs, and what is still
     * under way changes nothing any more.
     */
    start() {
      moveChatDraft(EARLY_DRAFT, state.activeSessionId);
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
