// Which model the open conversation runs on, and its move when a pick belongs to the other lane.

import type { ModelSelection } from '@orvelle/ai/model-option.ts';
import type { ModelKey } from '@orvelle/runner-protocol/model-key.ts';
import { toError } from '@orvelle/utils/helpers/error-message.ts';
import type { ChatLane } from '../lanes/chat-lane.ts';
import type { ControllerCore } from './controller-core.ts';
import type { Persistence } from './persistence.ts';
import { reaction } from './reaction.ts';

export function createModelChoice(core: ControllerCore, { settleWrites, stopLocalRun }: Persistence) {
  const { state, store } = core;
  const { prefs } = core.deps;

  function follow(modelKey: ModelKey | null) {
    // A conversation with turns does not follow a default of the other lane. Only a pick moves it there, and
    // without that move its turns would vanish from the screen.
    if (core.backend().messages.length > 0 && prefs.classifyBackend(modelKey) !== core.lane()) return;
    core.set({ modelKey, reasoningEffort: prefs.readDefaultEffort() });
  }

  function onDefaultChanged(key: ModelKey | null) {
    state.defaultModelKey = key;
    if (!state.manuallyPicked && !core.isBusy()) follow(key);
  }

  /** A pick is also the default for later conversations. */
  function adoptPick(key: ModelKey, effort: string | undefined) {
    core.set({
      modelKey: key,
      defaultModelKey: key,
      reasoningEffort: effort,
      manuallyPicked: true,
      switchError: null,
    });
    prefs.writeDefaultEffort(effort);
    prefs.writeDefaultModel(key, effort);
  }

  async function moveConversationToLane(key: ModelKey, effort: string | undefined, target: ChatLane) {
    const { namespace, visit } = state;
    const source = core.lane();
    const isStillOpen = () => state.visit === visit && state.namespace === namespace;
    core.set({ switchingLane: true, switchError: null, isDrainDue: false });
    try {
      if (core.isBusy()) core.backend().stop();
      await settleWrites();
      await core.backend().takeTurnsFromElsewhere?.();
      if (!isStillOpen()) return;
      const record = { ...core.record(), modelKey: key };
      const { messages } = record;
      const movedId =
        namespace && messages.length > 0 && (await store.moveToLane?.(namespace, record, source, target));
      if (movedId) void core.relistOrdered(namespace);
      if (!isStillOpen()) {
        // A conversation that was cleared meanwhile is still on screen under its id, with what is typed there.
        if (movedId && state.activeSessionId !== record.id) core.moveComposer(record.id, movedId);
        return;
      }
      core.change(() => {
        stopLocalRun();
        core.backendOf(target).restore(messages, { compactedCount: messages.length });
        if (movedId && movedId !== record.id) core.continueUnder(movedId);
        adoptPick(key, effort);
        state.lastSavedSig = core.signature();
        state.isDrainDue = true;
      });
    } catch (error) {
      if (isStillOpen())
        core.set({
          sendQueuedNowId: null,
          switchError: toError(error),
        });
    } finally {
      core.set({ switchingLane: false });
    }
  }

  /** The vendor of the chosen model, as long as its list of models is not there. */
  function unlistedVendor() {
    const { options, modelKey, pickerOpen } = state;
    if (pickerOpen || core.lane() === 'local') return null;
    const vendor = options.selectionFor(modelKey)?.provider;
    return vendor && options.modelsFor(vendor).length === 0 ? vendor : null;
  }

  return {
    seedModel: reaction(
      () => [state.options.loaded, state.defaultModelKey, state.modelKey],
      () => {
        if (state.options.loaded && state.modelKey === null) follow(state.defaultModelKey);
      },
    ),

    followDefault: () => prefs.onDefaultModelChanged((key) => core.change(() => onDefaultChanged(key))),

    /**
     * Asks the vendor for its list, which alone says what files the chosen model reads and how much it holds.
     * The picker asks too, but the person may never open it.
     */
    discoverVendor: reaction(
      () => [unlistedVendor(), state.options.discover],
      () => {
        const vendor = unlistedVendor();
        if (vendor) state.options.discover(vendor);
      },
    ),

    actions: {
      setPickerOpen: (pickerOpen: boolean) => core.set({ pickerOpen }),
      setDefaultModelKey: (defaultModelKey: ModelKey | null) => core.set({ defaultModelKey }),
      setWebSearch(isOn: boolean) {
        core.deps.webSearch?.write(isOn);
        core.set({ webSearchAnswer: isOn });
      },

      handleSetModel({ modelKey, modelId, effort }: ModelSelection) {
        const key = modelKey || modelId;
        if (!key || state.switchingLane) return;
        const target = prefs.classifyBackend(key);
        core.change(() => {
          state.pickerOpen = false;
          if (target === core.lane()) adoptPick(key, effort);
          else void moveConversationToLane(key, effort, target);
        });
      },
    },
  };
}
