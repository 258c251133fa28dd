import type { ModelOption, ModelSelection, ProviderOption } from '@orvelle/ai/model-option.ts';
import {
  DEFAULT_EFFORT,
  effortRowFor,
  effortSeedKey,
  seedEffortForModel,
} from '@orvelle/app-core/chat/models/effort.ts';
import {
  buildSelection,
  defaultModelId,
  seedModelId,
  selectionKey,
} from '@orvelle/app-core/chat/models/model-selection.ts';
import { withRunnerSelectionPane } from '@orvelle/app-core/chat/models/runner-models.ts';
import { useState } from 'react';

export interface ModelChoiceInputs {
  open: boolean;
  providers: readonly ProviderOption[];
  /** Called only for the pane in view. */
  modelsFor(providerId: string): readonly ModelOption[];
  current: ModelSelection | null;
  /** The models of the pane in view are on their way. */
  loading?: boolean;
  showEffort?: boolean;
  /** The levels to offer for a model that names none of its own. */
  effortOptions?: readonly string[];
}

export type ModelChoice = ReturnType<typeof useModelChoice>;

const draftFrom = (current: ModelSelection | null) => ({
  open: true,
  seededFrom: selectionKey(current),
  providerId: current?.provider ?? '',
  modelId: current?.modelId ?? '',
  /** The level that the person chose, and the model that they chose it for. */
  effort: current?.effort ?? DEFAULT_EFFORT,
  effortChosenFor: '',
  filter: '',
});

/** What is picked in the dialog so far. Every opening starts from the selection in force. */
export function useModelChoice(inputs: ModelChoiceInputs, collapsesBuiltin: boolean) {
  const { open, current, loading = false, showEffort = true } = inputs;
  const [draft, setDraft] = useState(() => draftFrom(current));
  const edit = (change: Partial<typeof draft>) => setDraft((before) => ({ ...before, ...change }));

  const panes = withRunnerSelectionPane(inputs.providers, current);
  const paneId = draft.providerId || (panes.find(({ connected }) => connected) ?? panes[0])?.id || '';
  const pane = panes.find(({ id }) => id === paneId);
  const models = paneId ? inputs.modelsFor(paneId) : [];
  const isCollapsed = collapsesBuiltin && pane?.kind === 'builtin' && pane.connected;

  const listed = (id: string) => models.find(({ modelId }) => modelId === id);
  const preselected = draft.providerId && !loading ? seedModelId(current, paneId, models) : '';
  const model =
    listed(draft.modelId) ??
    listed(preselected) ??
    (isCollapsed ? listed(defaultModelId(models)) : undefined);

  const { show, levels } = effortRowFor({ model, provider: pane, fallback: inputs.effortOptions });
  const hasEffort = showEffort && show && !isCollapsed && pane?.connected === true;
  const effortKey = effortSeedKey({ providerId: paneId, modelId: model?.modelId, resolved: true });
  const isChosen = draft.effortChosenFor === effortKey && levels.includes(draft.effort);
  // A model that is only looked at shows its own default, and that is no choice for the next model. The level
  // is checked only once the model's own levels are known: before that, a stored "xhigh" would seem not to exist.
  const level = isChosen || loading ? draft.effort : seedEffortForModel(draft.effort, model, levels);
  const isOwnDefault = !isChosen && level !== draft.effort;

  if (!open) {
    // The rest of the draft stays, so that the dialog does not change while it fades out.
    if (draft.open) edit({ open });
  } else if (!draft.open || draft.seededFrom !== selectionKey(current)) {
    setDraft(draftFrom(current));
  }

  const canSet = pane?.connected && model && (!loading || isCollapsed);
  return {
    panes,
    paneId,
    pane,
    models,
    model,
    isCollapsed,
    filter: draft.filter,
    effort: hasEffort ? { levels, level } : null,
    /** Null while nothing can be set. */
    selection: canSet
      ? buildSelection(pane, model, current, hasEffort && !isOwnDefault ? level : null)
      : null,
    pickPane: (providerId: string) =>
      edit({ providerId, modelId: (current?.provider === providerId && current.modelId) || '' }),
    // The pane is kept too. While none is picked, the first connected one is shown, which may become another
    // one when the providers are read again.
    pickModel: (modelId: string) => edit({ providerId: paneId, modelId }),
    pickEffort: (effort: string) => edit({ effort, effortChosenFor: effortKey }),
    setFilter: (filter: string) => edit({ filter }),
  };
}
