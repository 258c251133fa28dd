// The runtime's answers, checked member by member. A member of the wrong type counts as absent.
import { isStoredChatSession, type StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import { isText } from '@orvelle/ai/streamed-message.ts';
import type {
  LocalChatFrame,
  LocalCliCatalogEntry,
  LocalCliConnectResult,
  LocalCliInstallResult,
  LocalCliTool,
  LocalInstallFrame,
  LocalTaskOverride,
  RuntimeHealth,
} from '@orvelle/runner-protocol/local-api.ts';
import { fieldsOf, isRecord } from '@orvelle/utils/helpers/records.ts';

const isFlag = (value: unknown) => typeof value === 'boolean';

function malformed(what: string): never {
  throw new Error(`local drive returned a malformed ${what}`);
}

function entriesOf<T>(list: unknown, what: string, read: (entry: Record<string, unknown>) => T | null): T[] {
  return Array.isArray(list) ? list.flatMap((entry) => read(fieldsOf(entry)) ?? []) : malformed(what);
}

export function parseHealth(body: unknown): RuntimeHealth {
  const { ok, version, productId, productName, lifecycle, configUnreadable } = fieldsOf(body);
  if (!isFlag(ok) || !isText(version) || !isText(productId) || !isText(productName)) {
    malformed('health response');
  }
  return {
    ok,
    version,
    productId,
    productName,
    lifecycle: lifecycle === 'background' ? 'background' : 'app-scoped',
    configUnreadable: configUnreadable === true,
  };
}

const abilitiesOf = ({ images, documents }: Record<string, unknown>) => ({
  images: images === true,
  documents: documents === true,
});

export const parseTools = (body: unknown): LocalCliTool[] =>
  entriesOf(fieldsOf(body).tools, 'tools response', ({ toolId, authHealth, ...rest }) =>
    isText(toolId) && isText(authHealth) ? { toolId, authHealth, ...abilitiesOf(rest) } : null,
  );

export const parseCatalog = (body: unknown): LocalCliCatalogEntry[] =>
  entriesOf(fieldsOf(body).tools, 'catalog response', (entry) => {
    const { toolId, displayName, installed, authenticated, connected, signedOut, managed } = entry;
    if (!isText(toolId) || !isText(displayName)) return null;
    if (!isFlag(installed) || !isFlag(authenticated) || !isFlag(connected)) return null;
    return {
      ...{ toolId, displayName, installed, authenticated, connected },
      signedOut: signedOut === true,
      managed: managed === true,
      ...abilitiesOf(entry),
    };
  });

export function parseConnectResult(body: unknown): LocalCliConnectResult {
  const { status, authHealth, guidance, reason } = fieldsOf(body);
  if (status === 'connected' && isText(authHealth)) return { status, authHealth };
  if (status === 'needs-login') return { status };
  if (status === 'not-installed') return { status, ...(isText(guidance) && { guidance }) };
  if (status === 'failed') return { status, reason: isText(reason) ? reason : 'connect failed' };
  return malformed('connect result');
}

function readInstallResult(value: unknown): LocalCliInstallResult | null {
  const { status, path, reason } = fieldsOf(value);
  if (status === 'installed') return { status };
  if (status === 'user-managed' && isText(path)) return { status, path };
  return status === 'failed' ? { status, reason: isText(reason) ? reason : 'install failed' } : null;
}

export function parseInstallFrame(value: unknown): LocalInstallFrame | null {
  const { type, line, result: sent } = fieldsOf(value);
  if (type === 'install.progress' && isText(line)) return { type, line };
  const result = readInstallResult(sent);
  return type === 'install.result' && result ? { type, result } : null;
}

export function parseFrame(value: unknown): LocalChatFrame | null {
  const { type, runId, event, conversationId } = fieldsOf(value);
  if (!isText(runId)) return null;
  if (type === 'run.started') return { type, runId };
  if (type === 'run.event' && event !== undefined) return { type, runId, event };
  return type === 'run.conversation' && isText(conversationId) ? { type, runId, conversationId } : null;
}

function readChat(value: unknown): StoredChatSession | null {
  if (!isStoredChatSession(value)) return null;
  const { id, title, updatedAt, modelKey, messages } = value;
  return { id, title, updatedAt, modelKey, messages };
}

export const parseChat = (body: unknown) => readChat(body) ?? malformed('chat session');

export const parseChats = (body: unknown) => entriesOf(fieldsOf(body).chats, 'chats list', readChat);

export function parseTitle(body: unknown): { text: string | null } {
  const { text } = fieldsOf(body);
  return { text: isText(text) ? text : null };
}

export function parseTaskOverrides(body: unknown): Record<string, LocalTaskOverride> {
  const { overrides } = fieldsOf(body);
  if (!isRecord(overrides)) malformed('task overrides response');
  return Object.fromEntries(
    Object.entries(overrides).flatMap(([taskId, entry]) => {
      const { modelKey, effort } = fieldsOf(entry);
      const kept = { ...(isText(modelKey) && { modelKey }), ...(isText(effort) && { effort }) };
      return Object.keys(kept).length > 0 ? [[taskId, kept]] : [];
    }),
  );
}
