import { isValidProjectId } from '@orvelle/utils/helpers/project-id.ts';
import type { BridgeCalls } from '../../bridge/calls.ts';
import type { TerminalOpenRequest } from '../../bridge/payloads/agents.ts';
import { validateBinaryName } from '../agents/binary-name.ts';
import { validateTerminalTitle } from '../agents/terminals/terminal-request.ts';
import {
  refuse,
  requireBoolean,
  requireBoundedString,
  requireFiniteNumber,
  requireNonEmptyString,
  requireOptionalString,
  requireRecord,
  requireString,
} from '../ipc-guards.ts';

type Check = (args: unknown[], label: string) => unknown;

const LOCAL_APP_CONFIG_MAX_BYTES = 65_536;

const nothing: Check = () => undefined;
const projectIdOf = ([id]: unknown[], label: string) => requireNonEmptyString(id, `${label}.projectId`);
const sessionIdOf = ([id]: unknown[], label: string) => requireNonEmptyString(id, `${label}.sessionId`);

/** Every call that touches local agents, with the shape of its input. What a value may mean is the agent host's to say. */
export const AGENT_INPUTS = {
  'drive:request': ([request]) => request,
  'local:ensure': ([id, appConfigJson], label) => {
    const productId = requireNonEmptyString(id, `${label}.productId`);
    validateBinaryName(productId);
    return {
      productId,
      appConfigJson: requireBoundedString(
        appConfigJson,
        `${label}.appConfigJson`,
        LOCAL_APP_CONFIG_MAX_BYTES,
      ),
    };
  },
  'local:drive-info': nothing,
  'local:retire-allowlist': nothing,
  'local:set-person': ([id], label) => requireNonEmptyString(id, `${label}.userId`),
  'local:stop': nothing,
  'product-tools:ensure': ([options], label) => parseEnsureOptions(options, `${label}.options`),
  'product-tools:set-project': (args, label) => {
    if (args[0] === null) return null;
    const id = projectIdOf(args, label);
    return isValidProjectId(id) ? id : refuse(`${label}.projectId`, ' is not a valid project id');
  },
  'product-tools:set-workspace': ([key], label) => requireNonEmptyString(key, `${label}.workspaceKey`),
  'automation-approval:answer': ([answer]) => answer,
  'projects:connect-folder': projectIdOf,
  'projects:disconnect-folder': projectIdOf,
  'projects:connected-folder': projectIdOf,
  'projects:folder-files': (args, label) => ({
    projectId: projectIdOf(args, label),
    query: typeof args[1] === 'string' ? args[1] : refuse(`${label}.query`, ' must be a string'),
  }),
  'terminal:open': ([request], label) => validateTerminalOpenRequest(request, label),
  'terminal:write': (args, label) => ({
    sessionId: sessionIdOf(args, label),
    data: requireString(args[1], `${label}.data`),
  }),
  'terminal:resize': (args, label) => ({
    sessionId: sessionIdOf(args, label),
    cols: requireFiniteNumber(args[1], `${label}.cols`),
    rows: requireFiniteNumber(args[2], `${label}.rows`),
  }),
  'terminal:close': sessionIdOf,
  'terminal:pick-folder': nothing,
  'terminal:list': nothing,
  'terminal:snapshot': sessionIdOf,
  'terminal:rename': (args, label) => ({
    sessionId: sessionIdOf(args, label),
    title: validateTerminalTitle(requireNonEmptyString(args[1], `${label}.title`)),
  }),
} satisfies Partial<Record<keyof BridgeCalls, Check>>;

/** Whether a fresh session of the tools is asked for. */
function parseEnsureOptions(value: unknown, label: string): boolean {
  if (value === undefined) return false;
  const options = requireRecord(value, label);
  const stranger = Object.keys(options).find((key) => key !== 'fresh');
  if (stranger !== undefined) refuse(label, ` does not accept "${stranger}"`);
  return options.fresh !== undefined && requireBoolean(options.fresh, `${label}.fresh`);
}

function validateTerminalOpenRequest(value: unknown, label: string): TerminalOpenRequest {
  const input = requireRecord(value, label);
  const request: TerminalOpenRequest = {
    cli: requireNonEmptyString(input.cli, `${label}.cli`),
    cols: requireFiniteNumber(input.cols, `${label}.cols`),
    rows: requireFiniteNumber(input.rows, `${label}.rows`),
  };
  for (const field of ['folderId', 'modelId', 'project'] as const) {
    const text = requireOptionalString(input[field], `${label}.${field}`);
    if (text !== undefined) request[field] = text;
  }
  return request;
}
