// The chat's preferences in this page's own storage.
import { browserBroadcast } from '../../lib/browser-broadcast.ts';
import { pageStorage } from '../../lib/page-storage.ts';
import { createChatPrefs } from './chat-prefs.ts';

const prefs = createChatPrefs({ storage: pageStorage, broadcast: browserBroadcast() });

export const {
  readChatModel,
  writeChatModel,
  clearChatModel,
  readChatWebSearch,
  writeChatWebSearch,
  notifyDefaultModelChanged,
  onDefaultModelChanged,
  notifyProvidersChanged,
  onProvidersChanged,
} = prefs;

/** Undefined stands for the model's own default. */
export const readSlotEffort = (agentId: string) => prefs.readChatEffort(agentId) || undefined;

/** Answers what the slot now holds. No level removes the old one. */
export function persistSlotEffort(agentId: string, effort?: string | null): string | null {
  if (effort) prefs.writeChatEffort(agentId, effort);
  else prefs.clearChatEffort(agentId);
  return effort || null;
}
