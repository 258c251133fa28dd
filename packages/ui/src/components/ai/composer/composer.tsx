import type { FilePart } from '@orvelle/ai/streamed-message.ts';
import { acceptAttribute } from '@orvelle/app-core/chat/attachments/attachment-kinds.ts';
import { toDocumentFilePart, toImageFilePart } from '@orvelle/app-core/chat/attachments/file-parts.ts';
import { withInlinedText } from '@orvelle/app-core/chat/attachments/inline-text.ts';
import type { ComposerCommand } from '@orvelle/app-core/chat/composer-triggers.ts';
import { FIND_IGNORE_ATTR } from '@orvelle/app-core/chat/find/find-in-conversation.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Square } from 'lucide-react';
import {
  type KeyboardEvent,
  memo,
  type ReactNode,
  useCallback,
  useEffect,
  useId,
  useLayoutEffect,
  useRef,
} from 'react';
import { useMeasuredWidth } from '../../../hooks/use-measured-width.ts';
import { cx } from '../../../lib/cx.ts';
import { Button } from '../../ui/button.tsx';
import { StagedRow } from '../attachments/staged-row.tsx';
import { ComposerSuggestions } from './composer-suggestions.tsx';
import { type ComposerChoices, ComposerTools } from './composer-tools.tsx';
import { ContextMeterEdge, ContextMeterFigure } from './context-meter.tsx';
import { PromptInput, PromptInputSubmit, PromptInputTextarea } from './prompt-input.tsx';
import { usePromptInputAttachments } from './prompt-input-controller.ts';
import { QueuedMessages, type QueueOptions } from './queued-messages.tsx';
import { type StarterOptions, Starters } from './starters.tsx';
import { type FieldOptions, useComposerField } from './use-composer-field.ts';
import { type Acceptance, type MentionSource, useComposerSuggestions } from './use-composer-suggestions.ts';

const COMPACT_BELOW_PX = 340;

/** A row has the width 0 until it has been measured, and counts as roomy until then. */
const isCompactComposer = (rowWidth: number) => rowWidth > 0 && rowWidth < COMPACT_BELOW_PX;

export interface ComposerOptions extends FieldOptions, ComposerChoices, StarterOptions, QueueOptions {
  placeholder: string;
  /** Also called while a run is busy. The host then queues the turn. */
  onSend(text: string, files?: FilePart[]): void;
  onStop(): void;
  sendDisabled?: boolean;
  /** Each change of this number opens the file picker. */
  attachSignal?: number;
  mentionSource?: MentionSource;
  commands?: readonly ComposerCommand[];
  onCommand?(id: string): void;
  composerNote?: ReactNode;
}

interface ComposerProps extends ComposerOptions {
  busy: boolean;
  isEmpty: boolean;
  /** Set while the composer stands in the middle of an empty page. */
  isTall: boolean;
  attachLabel: string;
}

/**
 * The draft lives in the composer, so a key press draws nothing of the transcript. The composer is memoised,
 * so a streamed word draws nothing of it either.
 */
export const Composer = memo((props: ComposerProps) => {
  const { busy, onSend, queuedMessages = [], onEditQueued, onRemoveQueued } = props;
  const attachments = usePromptInputAttachments();
  const t = useTranslations('screens.chat');
  const listId = useId();
  const field = useComposerField(props);
  const suggestions = useComposerSuggestions({ ...props, text: field.text, caret: field.caret });
  const { picker, openPicker } = useFilePicker(props.attachSignal);
  const runEndedAt = useRunEnd(busy);
  const footer = useRef<HTMLDivElement>(null);
  const isCompact = isCompactComposer(useMeasuredWidth(footer));

  const typed = field.text.trim();
  const isSendable = props.modelLabel !== null && !props.sendDisabled;
  const canSubmit =
    isSendable &&
    !attachments.isReading &&
    attachments.refusals.length === 0 &&
    (typed !== '' || attachments.hasAttachments);
  const showsStarters = isSendable && props.isEmpty && typed === '' && Boolean(props.suggestions?.length);
  const hasQueue = queuedMessages.length > 0 && onEditQueued && onRemoveQueued;
  const hasTray = hasQueue || attachments.hasAttachments;

  function applyAccept(accepted: Acceptance | null) {
    if (!accepted) return;
    field.rewrite(accepted);
    if (accepted.commandId) props.onCommand?.(accepted.commandId);
  }

  function handleSubmit() {
    const accepted = suggestions.accept();
    if (accepted?.commandId) return applyAccept(accepted);
    if (!canSubmit) return;
    const { images, documents, texts } = attachments;
    const files = [
      ...images.map(({ image, filename }) => toImageFilePart(image, filename)),
      ...documents.map(({ document }) => toDocumentFilePart(document)),
    ];
    const text = withInlinedText(
      typed,
      texts.map(({ file }) => file),
    );
    field.rewrite({ text: '', caret: 0 });
    attachments.clear();
    onSend(text, files.length > 0 ? files : undefined);
  }

  function handleSuggestion(text: string) {
    if (busy) return;
    field.focus();
    if (props.attachmentSuggestions?.includes(text)) openPicker();
    else if (props.suggestionMode === 'send') onSend(text);
    else field.rewrite({ text, caret: text.length });
  }

  function handleComposerKeyDown(event: KeyboardEvent) {
    const listKeys: Record<string, (() => void) | undefined> = {
      ArrowDown: () => suggestions.moveActive(1),
      ArrowUp: () => suggestions.moveActive(-1),
      Enter: () => applyAccept(suggestions.accept()),
      Tab: () => applyAccept(suggestions.accept()),
      Escape: suggestions.dismiss,
    };
    const listKey = suggestions.kind && !event.nativeEvent.isComposing && listKeys[event.key];
    if (!listKey) return;
    event.preventDefault();
    event.stopPropagation();
    listKey();
  }

  function handleStop() {
    field.focus();
    props.onStop();
  }

  return (
    <div
      {...{ [FIND_IGNORE_ATTR]: '' }}
      data-slot="composer"
      data-shown={!props.hidden || undefined}
      className="chat-column flex min-h-0 flex-col px-4"
    >
      {showsStarters && <Starters {...props} onPick={handleSuggestion} />}
      {suggestions.kind && (
        <ComposerSuggestions
          id={listId}
          rows={suggestions.rows}
          kind={suggestions.kind}
          activeIndex={suggestions.activeIndex}
          onHover={suggestions.setActiveIndex}
          onPick={(index) => applyAccept(suggestions.accept(index))}
        />
      )}
      <div
        className={cx('flex min-h-0 flex-col', hasTray && 'squircle-lg -mb-4 rounded-b-none! bg-muted pb-4')}
      >
        <div className="max-h-[30vh] overflow-y-auto">
          {hasQueue && (
            <QueuedMessages
              turns={queuedMessages}
              onEdit={onEditQueued}
              onRemove={onRemoveQueued}
              onSendNow={props.onSendQueuedNow}
              onDone={field.focus}
            />
          )}
          {attachments.hasAttachments && <StagedRow attachments={attachments} onDidRemove={field.focus} />}
        </div>
        <ContextMeterFigure isCompact={isCompact} />
      </div>
      <PromptInput onSubmit={handleSubmit}>
        <ContextMeterEdge />
        {attachments.takesAnything && (
          <input
            ref={picker}
            type="file"
            multiple
            hidden
            accept={acceptAttribute(attachments.capability)}
            onChange={({ target }) => {
              void attachments.addFiles([...(target.files ?? [])]);
              target.value = ''; // or the same file could not be chosen again
            }}
          />
        )}
        <PromptInputTextarea
          {...field.props}
          aria-label={t('message')}
          aria-controls={suggestions.kind ? listId : undefined}
          aria-activedescendant={suggestions.kind ? `${listId}-${suggestions.activeIndex}` : undefined}
          placeholder={props.placeholder}
          onKeyDownCapture={handleComposerKeyDown}
          onPaste={attachments.handlePaste}
          className={cx('max-h-[min(360px,35vh)]', props.isTall ? 'min-h-22' : 'min-h-11')}
        />
        <div ref={footer} className="flex items-center gap-2 px-2 pb-2">
          <ComposerTools
            {...props}
            isCompact={isCompact}
            slotsFull={attachments.slotsFull}
            onAttach={attachments.takesAnything ? openPicker : undefined}
          />
          {busy ? (
            <Button variant="outline" size="sm" onClick={handleStop}>
              <Square aria-hidden className="size-3 fill-current" />
              {t('stop')}
            </Button>
          ) : (
            <PromptInputSubmit
              aria-label={t('send')}
              disabled={!canSubmit}
              runEndedAt={runEndedAt}
              onClick={field.focus}
            />
          )}
        </div>
      </PromptInput>
      {props.composerNote && <p className="px-4 pt-2 text-xs text-muted-foreground">{props.composerNote}</p>}
    </div>
  );
});

function useRunEnd(busy: boolean) {
  const endedAt = useRef(Number.NEGATIVE_INFINITY);
  useLayoutEffect(() => {
    if (!busy) return;
    return () => {
      endedAt.current = performance.now();
    };
  }, [busy]);
  return endedAt;
}

/** Opens the file picker whenever `signal` changes, but not for the value that it starts with. */
function useFilePicker(signal?: number) {
  const picker = useRef<HTMLInputElement>(null);
  const seen = useRef(signal);
  const openPicker = useCallback(() => picker.current?.click(), []);
  useEffect(() => {
    if (signal === undefined || signal === seen.current) return;
    seen.current = signal;
    openPicker();
  }, [signal, openPicker]);
  return { picker, openPicker };
}
