// Levels are opaque: a model may advertise one that we have never heard of, and it is kept as it is.
import type { ModelOption, ProviderOption } from '@orvelle/ai/model-option.ts';
import { REASONING_EFFORTS } from '@orvelle/runner-protocol/vocabulary.ts';

/** Sends nothing, and leaves the model to itself. */
export const DEFAULT_EFFORT = 'default';
const OFF_EFFORT = 'off';

export interface EffortRow {
  show: boolean;
  levels: string[];
}

const isDisableLevel = (level: string) => level === OFF_EFFORT || level === 'none';

export function effortRowFor({
  model,
  provider,
  fallback = REASONING_EFFORTS,
}: {
  model?: Pick<ModelOption, 'effortLevels'>;
  provider?: Pick<ProviderOption, 'effortSupported' | 'canDisableReasoning'>;
  /** For a model that advertises no ladder. */
  fallback?: readonly string[];
}): EffortRow {
  const advertised = model?.effortLevels;
  if (provider?.effortSupported === false && !advertised) return { show: false, levels: [] };
  const ladder = (advertised ?? fallback).map((level) => level.trim()).filter(Boolean);
  const addsOff = (provider?.canDisableReasoning ?? !advertised) && !ladder.some(isDisableLevel);
  return { show: true, levels: [...new Set([DEFAULT_EFFORT, ...(addsOff ? [OFF_EFFORT] : []), ...ladder])] };
}

/** The level to hold once another model is selected. One that applies "medium" by itself shows "medium". */
export function seedEffortForModel(
  selected: string,
  model: Pick<ModelOption, 'defaultEffort'> | undefined,
  offered: readonly string[],
): string {
  if (selected !== DEFAULT_EFFORT && offered.includes(selected)) return selected;
  return model?.defaultEffort && offered.includes(model.defaultEffort) ? model.defaultEffort : DEFAULT_EFFORT;
}

/** A picker seeds once for each. `resolved` is in it because a model's real ladder may arrive late. */
export const effortSeedKey = ({
  providerId = '',
  modelId,
  resolved,
}: {
  providerId?: string;
  modelId?: string;
  resolved: boolean;
}) => (modelId ? `${providerId}::${modelId}::${resolved ? 'resolved' : 'pending'}` : '');
