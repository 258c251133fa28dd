// A stored model choice is one text: "provider::model" for the service, "cli@device[@model]" for a coding CLI.
import { isDesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';
import { RUNNER_CLI_IDS } from './vocabulary.ts';

export type ModelKey = string;

/** Paid from credits. Any other provider runs on the person's own key. */
export const BUILTIN_PROVIDER_ID = 'platform';
/** The picker's pane of the built-in models. @alias */
export const HOUSE_PROVIDER_ID = BUILTIN_PROVIDER_ID;

const MODEL_KEY_SEPARATOR = '::';
const RUNNER_KEY_SEPARATOR = '@';

export const makeModelKey = (provider: string, modelId: string): ModelKey =>
  provider + MODEL_KEY_SEPARATOR + modelId;

/** Splits at the first separator: a model's id may hold another. */
export function parseModelKey(key: string): { provider: string; modelId: string } | null {
  const at = key.indexOf(MODEL_KEY_SEPARATOR);
  const modelId = key.slice(at + MODEL_KEY_SEPARATOR.length);
  return at > 0 && modelId ? { provider: key.slice(0, at), modelId } : null;
}

export interface RunnerKeyParts {
  /** The CLI's id. */
  connectionId: string;
  deviceId: string;
  /** Absent for the CLI's own default model. */
  modelId?: string;
}

export const makeRunnerKey = (connectionId: string, deviceId: string, modelId?: string): ModelKey =>
  [connectionId, deviceId, ...(modelId ? [modelId] : [])].join(RUNNER_KEY_SEPARATOR);

function splitRunnerKey(key: string): RunnerKeyParts | null {
  if (parseModelKey(key)) return null;
  const [connectionId, deviceId, ...rest] = key.split(RUNNER_KEY_SEPARATOR);
  if (!connectionId || !deviceId) return null;
  if (rest.length === 0) return { connectionId, deviceId };
  const modelId = rest.join(RUNNER_KEY_SEPARATOR);
  return modelId ? { connectionId, deviceId, modelId } : null;
}

/** Admits only the CLIs to which the service may dispatch. */
export function parseRunnerKey(key: string): RunnerKeyParts | null {
  const parts = splitRunnerKey(key);
  return parts && RUNNER_CLI_IDS.has(parts.connectionId) ? parts : null;
}

/** What every decision on the desktop uses. */
export function parseDesktopRunnerKey(key: string): RunnerKeyParts | null {
  const parts = splitRunnerKey(key);
  return parts && isDesktopCliId(parts.connectionId) ? parts : null;
}
