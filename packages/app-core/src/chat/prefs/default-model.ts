import { config } from '@orvelle/config/app-config.ts';
import {
  BUILTIN_PROVIDER_ID,
  type ModelKey,
  makeModelKey,
  parseDesktopRunnerKey,
} from '@orvelle/runner-protocol/model-key.ts';

interface DefaultsConfig {
  ai: {
    enabled?: boolean;
    builtin?: boolean;
    builtinModels?: readonly string[];
    defaults: { model?: string };
  };
  desktop: { agents: { defaultModel?: string } };
}

/** Behind the same gates that the service applies before it would run the model. */
function hostedDefaultModel({ ai }: DefaultsConfig = config): ModelKey | null {
  const { model } = ai.defaults;
  if (!ai.enabled || !ai.builtin || !model || ai.builtinModels?.includes(model) === false) return null;
  return makeModelKey(BUILTIN_PROVIDER_ID, model);
}

/** What the default slot follows while the person has chosen nothing. */
export const effectiveDefaultModel = (from: DefaultsConfig = config): ModelKey | null =>
  from.desktop.agents.defaultModel || hostedDefaultModel(from);

/** Also when the two are equal: only a reset lets the slot follow a later build's default. */
export const canResetDefaultModel = (current: ModelKey | null, effectiveDefault: ModelKey | null) =>
  Boolean(current && effectiveDefault);

/** For the runtime's configuration: it cannot read the page's storage. A hosted key gives nothing. */
export function stagedExecutionDefaults(key: ModelKey | null): {
  defaultCli?: string;
  defaultModel?: string;
} {
  const runner = parseDesktopRunnerKey(key ?? '');
  return runner
    ? { defaultCli: runner.connectionId, ...(runner.modelId && { defaultModel: runner.modelId }) }
    : {};
}

export function stagedFallbackDefaults(key: ModelKey | null): {
  fallbackCli?: string;
  fallbackModel?: string;
} {
  const { defaultCli, defaultModel } = stagedExecutionDefaults(key);
  return {
    ...(defaultCli && { fallbackCli: defaultCli }),
    ...(defaultModel && { fallbackModel: defaultModel }),
  };
}
