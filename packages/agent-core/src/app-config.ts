import type { StagedAppConfig } from '@orvelle/runner-protocol/local-api.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';

type Rule = [wanted: string, holds: (value: unknown) => boolean];

const text: Rule = ['a text', (value) => typeof value === 'string'];
const flag: Rule = ['true or false', (value) => typeof value === 'boolean'];
const optional = ([wanted, holds]: Rule): Rule => [wanted, (value) => value === undefined || holds(value)];

/** For what becomes a part of a path. */
const plainName: Rule = [
  'a plain name',
  (value) => typeof value === 'string' && /^[a-zA-Z0-9][\w.-]*$/.test(value),
];

const RULES: Record<keyof StagedAppConfig, Rule> = {
  productId: plainName,
  productName: text,
  projectScoped: optional(flag),
  projectsEnabled: optional(flag),
  workOwner: optional(plainName),
  cliOwner: optional(plainName),
  defaultCli: optional(text),
  defaultModel: optional(text),
  fallbackCli: optional(text),
  fallbackModel: optional(text),
  maxChatsPerAgent: optional([
    'a whole number above 0',
    (value) => Number.isInteger(value) && Number(value) > 0,
  ]),
  mcpServerUrl: optional(text),
  instructions: optional(text),
  toolsNudge: optional(text),
};

/**
 * Reads the runtime's configuration, and throws if the runtime could not work with it. `source` tells in
 * the error where it came from.
 */
export function parseLocalAppConfig(json: string, source: string): StagedAppConfig {
  const document = safeJson(json);
  if (!isRecord(document)) throw new Error(`the app config (${source}) is not a JSON object`);
  for (const [name, [wanted, holds]] of Object.entries(RULES)) {
    if (!holds(document[name])) throw new Error(`the app config (${source}): ${name} must be ${wanted}`);
  }
  return { projectScoped: false, projectsEnabled: false, ...document } as StagedAppConfig;
}
