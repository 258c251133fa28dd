import { EARLY_DRAFT, writeChatDraft } from '@orvelle/app-core/chat/chat-drafts.ts';
import { notificationsStore } from '@orvelle/app-core/notifications/notifications-store.ts';
import { setDisplayedWorkspace } from '@orvelle/app-core/workspace/workspace-guard.ts';
import { clearLastKnown } from '@orvelle/ui/components/wealth/last-known.ts';
import { browserWealthStorage } from '@orvelle/ui/components/wealth/storage.ts';
import { queryClient } from '../query-client.ts';

export const forgetStoredFigures = () => clearLastKnown(browserWealthStorage());

/** Drops all that the page holds of a person who has left, so that nothing of it shows to the next. */
export function forgetAccount() {
  forgetStoredFigures();
  queryClient.clear();
  notificationsStore.reset();
  setDisplayedWorkspace(null);
  writeChatDraft(EARLY_DRAFT, '');
}
