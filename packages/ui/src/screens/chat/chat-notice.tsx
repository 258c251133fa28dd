import { useBillingStatusQuery } from '@orvelle/app-core/billing/billing-queries.ts';
import { toppedUpSince } from '@orvelle/app-core/billing/topped-up-since.ts';
import { formatTokenCount } from '@orvelle/app-core/chat/context-meter.ts';
import type {
  ChatController,
  ChatControllerResult,
} from '@orvelle/app-core/chat/controller/controller-types.ts';
import { chatErrorNoticeText, classifyChatError } from '@orvelle/app-core/chat/errors/chat-error.ts';
import {
  CliSignedOutError,
  LocalDriveUnavailableError,
} from '@orvelle/app-core/chat/errors/local-drive-errors.ts';
import { isRunBusy } from '@orvelle/app-core/chat/run-status.ts';
import { useDismissible } from '@orvelle/app-core/hooks/use-dismissible.ts';
import type { Translate } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { errorWords } from '@orvelle/app-core/lib/error-words.ts';
import { useAnalyticsSeam, useNavigationSeam } from '@orvelle/app-core/seams/seams.tsx';
import { routes } from '@orvelle/config/routes.ts';
import { useEffect, useMemo } from 'react';
import { useStore } from 'zustand';
import { ChatErrorNotice, type NoticeAction } from '../../components/ai/chat-error-notice.tsx';
import { reportedWalls } from '../../components/ai/reported-walls.ts';

function errorCopy(error: Error, isOwnerFunded: boolean, t: Translate) {
  // These are the errors of a request that got no whole answer. Their message is about the connection, and
  // does not say that a change may have been saved all the same.
  if (error instanceof TypeError || error instanceof LocalDriveUnavailableError)
    return t('screens.chat.errors.connection_lost');
  const askOwner = isOwnerFunded ? t('screens.billing.owner_funded.no_credits') : undefined;
  return chatErrorNoticeText(
    { message: errorWords(error, t) },
    {
      creditsExhausted: askOwner ?? t('screens.chat.errors.credits_exhausted'),
      creditsHeld: t('screens.chat.errors.credits_held'),
      noCredits: askOwner ?? t('screens.chat.errors.no_credits'),
      tooManyRuns: (count) => t('screens.chat.errors.too_many_runs', { count }),
      noKey: t('screens.chat.errors.no_key'),
      disabled: t('screens.chat.errors.disabled'),
      generic: t('screens.chat.errors.generic'),
    },
  );
}

function useChatWallReport(error: Error | null, offersTopUp: boolean) {
  const { track } = useAnalyticsSeam();
  useEffect(() => {
    if (!error || reportedWalls.has(error)) return;
    const { kind } = classifyChatError(error);
    if (kind !== 'insufficient_credits' && kind !== 'too_many_runs') return;
    reportedWalls.add(error);
    const limit = kind === 'too_many_runs' ? 'concurrent_runs' : 'credits';
    track('limit_reached', { limit, surface: 'chat' });
    if (limit === 'credits' && offersTopUp) track('paywall_viewed', { surface: 'chat', limit });
  }, [error, offersTopUp, track]);
}

/** Whether a turn failed for want of a key or a sign-in that is still missing. */
function lacksConnection(error: Error | null, { options, modelKey }: ChatControllerResult) {
  if (!error) return false;
  const needsConnection =
    error instanceof CliSignedOutError || classifyChatError(error).kind === 'no_provider_key';
  const chosen = options.selectionFor(modelKey)?.provider;
  return needsConnection && !options.providers.some(({ id, connected }) => id === chosen && connected);
}

/**
 * The failures whose key or sign-in was seen to be missing. They are kept here, since the notice is gone from
 * the screen while the person adds a key in the settings.
 */
const disconnected = new WeakSet<Error>();

/**
 * Whether the person has since added the missing key or signed in. A provider that was never seen without it
 * has refused a key that is there, and the notice stays.
 */
function useIsConnectedSince(chat: ChatController, error: Error | null) {
  const isLacking = useStore(chat, (state) => lacksConnection(error, state));
  useEffect(() => {
    if (error && isLacking) disconnected.add(error);
  }, [error, isLacking]);
  return error !== null && !isLacking && disconnected.has(error);
}

const STORE_NOTES = {
  turnNotStored: 'screens.chat.errors.not_stored',
  compactionNotStored: 'screens.chat.compact_failed',
  changedElsewhere: 'screens.chat.changed_elsewhere',
  deletedElsewhere: 'screens.chat.deleted_elsewhere',
} as const;

interface ChatNoticeProps {
  chat: ChatController;
  failureActions?: readonly NoticeAction[];
}

/**
 * The one notice above the conversation. A failure comes first, then what could not be stored or was changed
 * elsewhere, then a window that is too small, and then that another model has answered.
 */
export function ChatNotice({ chat, failureActions }: ChatNoticeProps) {
  const t = useTranslations();
  const { track } = useAnalyticsSeam();
  const navigation = useNavigationSeam();
  const billing = useBillingStatusQuery();
  const isOwnerFunded = Boolean(billing.data?.fundedBy);
  const isBusy = useStore(chat, ({ backend }) => isRunBusy(backend.status));
  const options = useStore(chat, (state) => state.options);
  const lastError = useStore(chat, ({ switchError, backend }) => switchError ?? backend.lastError);
  const isConnectedSince = useIsConnectedSince(chat, lastError);
  const failure = useDismissible(isConnectedSince ? null : lastError);
  const storeNote = useDismissible(useStore(chat, (state) => state.storeNote));
  const tooSmallWindow = useDismissible(useStore(chat, ({ backend }) => backend.tooSmallWindow));
  const fallback = useDismissible(useStore(chat, ({ backend }) => backend.fallbackModel));

  const failed = failure.active && classifyChatError(failure.active);
  const lacksCredits = failed?.kind === 'insufficient_credits';
  const isPayerUnknown = !billing.data && !billing.hasLoadedOnce && billing.isLoading;
  // Only the owner can add funds, so nobody is asked to before it is known who pays, nor for a second time.
  const isSettled =
    lacksCredits &&
    failure.active &&
    toppedUpSince(failure.active, failed.shortfall === 'exhausted', billing);
  const error = lacksCredits && (isPayerUnknown || isSettled) ? null : failure.active;
  const text = useMemo(() => error && errorCopy(error, isOwnerFunded, t), [error, isOwnerFunded, t]);
  useChatWallReport(error, !isOwnerFunded);
  const shared = { dismissLabel: t('screens.chat.errors.dismiss'), onLinkClick: chat.openLink };

  function recoveryAction(): NoticeAction | undefined {
    const resolveConflict = chat.conflictRecovery(error);
    if (resolveConflict)
      return { label: t('screens.chat.errors.stop_previous_action'), onClick: resolveConflict };
    if (error instanceof CliSignedOutError)
      return {
        label: t('screens.chat.errors.sign_in_action'),
        onClick: () => navigation.push(routes.settingsModels),
      };
    if (!lacksCredits || isOwnerFunded) return undefined;
    const topUp = () => {
      track('upgrade_prompt_clicked', { surface: 'chat', target: 'credits' });
      chat.openBilling();
    };
    return { label: t('screens.chat.errors.top_up_action'), onClick: topUp };
  }

  // Above a running reply, "add funds" would read as if that reply were blocked.
  if (text && !(lacksCredits && isBusy)) {
    return (
      <ChatErrorNotice
        {...shared}
        text={text}
        actions={failureActions}
        action={recoveryAction()}
        onDismiss={failure.dismiss}
      />
    );
  }
  if (storeNote.active) {
    const text = t(STORE_NOTES[storeNote.active.what]);
    return <ChatErrorNotice {...shared} text={text} onDismiss={storeNote.dismiss} />;
  }
  if (tooSmallWindow.active) {
    const tokens = formatTokenCount(tooSmallWindow.active);
    const text = t('screens.chat.window_too_small', { tokens });
    return <ChatErrorNotice {...shared} variant="default" text={text} onDismiss={tooSmallWindow.dismiss} />;
  }
  if (!fallback.active) return null;
  const model = options.labelFor(fallback.active) ?? fallback.active;
  return (
    <ChatErrorNotice
      {...shared}
      variant="default"
      text={t('screens.chat.fallback_model_notice', { model })}
      onDismiss={fallback.dismiss}
    />
  );
}
