import {
  type AttachmentRejectReason,
  attachmentRejectText,
} from '@orvelle/app-core/chat/attachments/attachment-limits.ts';
import type { ComposerCommand } from '@orvelle/app-core/chat/composer-triggers.ts';
import { computeContextMeter } from '@orvelle/app-core/chat/context-meter.ts';
import type { ChatScreenController } from '@orvelle/app-core/chat/controller/controller-types.ts';
import { isRunBusy } from '@orvelle/app-core/chat/run-status.ts';
import { useSkillStartDrain } from '@orvelle/app-core/chat/skill-start.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useAnalyticsSeam } from '@orvelle/app-core/seams/seams.tsx';
import { Plug, TriangleAlert } from 'lucide-react';
import { memo, useState } from 'react';
import { toast } from 'sonner';
import { ChatView, type ChatViewProps } from '../../components/ai/chat-view.tsx';
import type { StarterOptions } from '../../components/ai/composer/starters.tsx';
import type { PickerWords } from '../../components/ai/picker/model-picker.tsx';
import { Button } from '../../components/ui/button.tsx';
import { ConfirmDialog } from '../../components/ui/confirm-dialog.tsx';
import { EmptyState } from '../../components/ui/empty-state.tsx';
import { useChatPicker } from './use-chat-picker.tsx';

/** What a host may choose of the view, and what it says in the composer. */
export interface ConversationOptions
  extends Pick<
      ChatViewProps,
      | 'hidden'
      | 'attachSignal'
      | 'attachFilesLabel'
      | 'dropHint'
      | 'takesWindowDrops'
      | 'focusSignal'
      | 'onFocusTaken'
    >,
    StarterOptions,
    PickerWords {
  showInputHint?: boolean;
  /** The placeholder of an empty conversation, and of any while `invited`. */
  invitationPlaceholder?: string;
  invited?: boolean;
  onSent?(): void;
}

type ChatConversationProps = ConversationOptions &
  Pick<ChatViewProps, 'centresEmpty' | 'logRef'> & { chat: ChatScreenController };

/** The chat view, bound to the controller. */
export function ChatConversation({
  chat,
  showInputHint,
  invitationPlaceholder,
  invited,
  onSent,
  groupLabels,
  pickerLabels,
  ...view
}: ChatConversationProps) {
  const t = useTranslations('screens.chat');
  const { track } = useAnalyticsSeam();
  const { backend, viewMessages, reasoningEffort, compactAvailable, canCompact } = chat;
  const picker = useChatPicker(chat, { groupLabels, pickerLabels });
  const busy = isRunBusy(backend.status);
  const sendDisabled = chat.sendDisabled || chat.switchingLane;
  /** The conversation that the reader is asked about. */
  const [clearingId, setClearingId] = useState<string | null>(null);

  useSkillStartDrain({
    active: true,
    sessionId: chat.activeSessionId,
    messageCount: viewMessages.length,
    busy,
    sendDisabled: sendDisabled || chat.modelLabel === null,
    newSession: chat.handleNewSession,
    submit: chat.handleSubmit,
  });

  async function handleCompactHistory() {
    if ((await chat.compactHistory()) === 'failed') toast.error(t('compact_failed'));
  }

  const askToClear = () => viewMessages.length > 0 && setClearingId(chat.activeSessionId);
  const handleCommand = (id: string) => (id === 'clear' ? askToClear() : handleCompactHistory());
  const handleAttachmentError = (reason: AttachmentRejectReason) =>
    toast.error(attachmentRejectText(reason, t, chat.attachmentCapability));

  const commands: ComposerCommand[] = [{ id: 'clear', name: 'clear', description: t('command_clear') }];
  if (compactAvailable) {
    commands.push({
      id: 'compact',
      name: 'compact',
      description: t('command_compact'),
      disabled: !canCompact,
    });
  }

  return (
    <ChatView
      {...view}
      messages={viewMessages}
      status={backend.status}
      sessionId={chat.activeSessionId}
      emptyState={
        (chat.configUnreadable || chat.noConnectedProviders) && (
          <CannotChat chat={chat} onConnect={picker.goToModels} />
        )
      }
      placeholder={
        ((invited || viewMessages.length === 0) && invitationPlaceholder) || t('input_placeholder')
      }
      composerNote={showInputHint && t('input_hint')}
      modelLabel={chat.modelLabel}
      effortLabel={reasoningEffort === 'default' ? undefined : reasoningEffort}
      onOpenModelPicker={picker.open}
      webSearch={chat.webSearch}
      onWebSearchChange={chat.webSearchAvailable ? chat.setWebSearch : undefined}
      onClearConversation={askToClear}
      onCompactHistory={compactAvailable ? handleCompactHistory : undefined}
      compactDisabled={!canCompact}
      contextMeter={computeContextMeter(backend.contextUsage, chat.options.contextWindowFor(chat.modelKey))}
      sendDisabled={sendDisabled}
      onSend={(text, files) => {
        track('ai_message_sent', { backend: chat.analyticsLane, hasAttachments: files !== undefined });
        chat.handleSubmit(text, files);
        onSent?.();
      }}
      onStop={() => {
        track('ai_run_cancelled', { backend: chat.analyticsLane });
        backend.stop();
      }}
      queuedMessages={chat.queuedMessages}
      onEditQueued={chat.handleEditQueued}
      onRemoveQueued={chat.handleRemoveQueued}
      onSendQueuedNow={chat.handleSendQueuedNow}
      attachmentCapability={chat.attachmentCapability}
      onAttachmentError={handleAttachmentError}
      onAnswerQuestion={backend.answerQuestion}
      onSkipQuestion={backend.skipQuestion}
      onAnswerApproval={backend.answerApproval}
      mentionSource={chat.mentionSource}
      commands={commands}
      onCommand={handleCommand}
      picker={
        <>
          {picker.dialog}
          <ClearDialog
            isOpen={clearingId === chat.activeSessionId}
            close={setClearingId}
            onClear={chat.handleClearConversation}
          />
        </>
      }
      onLinkClick={chat.openLink}
    />
  );
}

interface ClearDialogProps {
  isOpen: boolean;
  close(clearingId: null): void;
  onClear(): unknown;
}

/** Memoised, because what holds it is drawn with every streamed word. */
const ClearDialog = memo(({ isOpen, close, onClear }: ClearDialogProps) => {
  const t = useTranslations('screens.chat');
  return (
    <ConfirmDialog
      open={isOpen}
      onOpenChange={() => close(null)}
      title={t('clear_confirm')}
      description={t('clear_confirm_hint')}
      confirmLabel={t('clear')}
      cancelLabel={t('sessions.cancel')}
      destructive
      onConfirm={() => {
        close(null);
        void onClear();
      }}
    />
  );
});

function CannotChat({ chat, onConnect }: { chat: ChatScreenController; onConnect(): void }) {
  const t = useTranslations('screens');
  if (chat.configUnreadable) {
    return (
      <EmptyState
        variant="bare"
        icon={TriangleAlert}
        title={t('automations.config_unreadable_title')}
        description={t('automations.config_unreadable')}
      />
    );
  }
  return (
    <EmptyState
      variant="bare"
      icon={Plug}
      surface="chat_no_provider"
      title={t('chat.first_run_title')}
      description={t('chat.first_run_hint')}
      action={
        <Button size="sm" onClick={onConnect}>
          {t('chat.first_run_cta')}
        </Button>
      }
    />
  );
}
