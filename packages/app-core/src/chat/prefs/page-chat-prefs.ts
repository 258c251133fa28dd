// The chat's preferences in this page's own storage.
import { browserBroadcast } from '../../lib/browser-broadcast.ts';
import { pageStorage } from '../../lib/page-storage.ts';
import { createChatPrefs } from './chat-prefs.ts';

export const {
  readChatModel,
  writeChatModel,
  clearChatModel,
  /** @public */
  readChatEffort,
  /** @public */
  writeChatEffort,
  /** @public */
  clearChatEffort,
  readChatWebSearch,
  writeChatWebSearch,
  notifyDefaultModelChanged,
  onDefaultModelChanged,
  notifyProvidersChanged,
  onProvidersChanged,
} = createChatPrefs({ storage: pageStorage, broadcast: browserBroadcast() });

/** Undefined stands for the model's own default. */
export const readSlotEffort = (agentId: string) => readChatEffort(agentId) || undefined;

/** Answers what the slot now holds. No level removes the old one. */
export function persistSlotEffort(agentId: string, effort?: string | null): string | null {
  if (effort) writeChatEffort(agentId, effort);
  else clearChatEffort(agentId);
  return effort || null;
}
