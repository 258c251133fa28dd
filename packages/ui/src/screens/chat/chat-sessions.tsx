import type { ChatScreenController } from '@orvelle/app-core/chat/controller/controller-types.ts';
import { isRunBusy } from '@orvelle/app-core/chat/run-status.ts';
import { useNow } from '@orvelle/app-core/hooks/use-now.ts';
import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatRelativeFromNow } from '@orvelle/utils/helpers/dates.ts';
import { useCallback, useMemo } from 'react';
import { ChatHistoryList } from '../../components/ai/sessions/chat-history-list.tsx';
import { SessionSwitcher } from '../../components/ai/sessions/session-switcher.tsx';
import { requestComposerFocus } from '../../components/wealth/composer-focus.ts';

function useSessionProps(chat: ChatScreenController) {
  const t = useTranslations('screens.chat.sessions');
  const labels = useMemo(
    () => ({
      newChat: t('new_chat'),
      conversations: t('conversations'),
      untitled: t('untitled'),
      rename: t('rename'),
      delete: t('delete'),
      deleteConfirm: t('delete_confirm'),
      cancel: t('cancel'),
    }),
    [t],
  );
  const { handleNewSession } = chat;
  const onNew = useCallback(() => {
    handleNewSession();
    requestComposerFocus();
  }, [handleNewSession]);
  return {
    labels,
    sessions: chat.sessionSummaries,
    activeId: chat.activeSessionId,
    busy: isRunBusy(chat.backend.status),
    onSelect: chat.handleSelectSession,
    onNew,
    onRename: chat.handleRenameSession,
    onDelete: chat.handleDeleteSession,
  };
}

export function ChatSwitcher({ chat, className }: { chat: ChatScreenController; className?: string }) {
  return <SessionSwitcher {...useSessionProps(chat)} className={className} />;
}

export function ChatRail({ chat }: { chat: ChatScreenController }) {
  const props = useSessionProps(chat);
  const now = useNow();
  const { locale } = useLocale();
  // The clock lags by up to a tick, and no conversation was changed in the future.
  const formatRelative = useCallback(
    (moment: number) => formatRelativeFromNow(Math.min(moment, now), now, locale),
    [now, locale],
  );
  return (
    <nav
      aria-label={props.labels.conversations}
      className="hidden w-60 shrink-0 border-r @min-[720px]/chat:block"
    >
      <ChatHistoryList {...props} formatRelative={formatRelative} />
    </nav>
  );
}
