import type { ToolCallView } from '@orvelle/ai/chat-view-message.ts';
import { isQuestionTool } from '@orvelle/ai/tool-name.ts';
import { toolDisplay } from '@orvelle/app-core/chat/tools/tool-display.ts';
import { refusalOf } from '@orvelle/app-core/chat/tools/tool-outcomes.ts';
import {
  awaitsApproval,
  isAwaitingAnswer,
  toldCall,
  toolPill,
  toolSentence,
} from '@orvelle/app-core/chat/tools/tool-sentence.ts';
import { useTDynamic, useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Check, ChevronDown, TriangleAlert, X } from 'lucide-react';
import { memo, type ReactNode } from 'react';
import { cx } from '../../../lib/cx.ts';
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '../../ui/collapsible.tsx';
import { Spinner } from '../../ui/spinner.tsx';
import { CodeBlock, Well } from './code-block.tsx';
import { toolIcon } from './tool-icons.ts';

type Status = ToolCallView['status'];

const DETAIL_HEADINGS = { error: 'error', done: 'summary', running: 'details' } as const;

function jsonPreview(value: unknown): string {
  try {
    return JSON.stringify(value, null, 2);
  } catch {
    return String(value);
  }
}

interface ToolCallRowProps {
  part: ToolCallView;
  /** The call has an approval card that has not been answered. */
  isHeld?: boolean;
  defaultOpen?: boolean;
}

/** Tells of a tool call in a sentence, which opens onto the raw call. */
export const ToolCallRow = memo(({ part, isHeld = false, defaultOpen = false }: ToolCallRowProps) => {
  const t = useTranslations();
  const tDynamic = useTDynamic();
  const Icon = toolIcon(part.name);
  const isQuestion = isQuestionTool(part.name);
  // A question that ends in an error has not failed: the reader has skipped it.
  const isDeclined = isQuestion && (part.skipped || part.status === 'error');
  const told = toldCall(part, t);
  const status = isDeclined ? 'done' : told.status;
  const needsApproval = isHeld || awaitsApproval(part);
  const isWaiting = !isDeclined && (needsApproval || isAwaitingAnswer(part));
  const hasBody = isWaiting || [part.input, part.output, part.detail].some((value) => value !== undefined);
  const pill = needsApproval ? undefined : toolPill(told);

  function headingOf() {
    if (isDeclined) return t('screens.chat.skipped_question');
    const { label } = toolDisplay(part.name, part.input);
    if (needsApproval) return t('screens.chat.tool_approval', { name: label });
    // The label of a question is a sentence already.
    if (isQuestion && status === 'done') return label;
    const { key, values } = toolSentence(told);
    return tDynamic(`ai.chat.${key}`, values).trim() || label;
  }
  const heading = headingOf();
  // The books refuse a change in an ordinary result, which must not get a check mark.
  const hasFailed = status === 'error' || refusalOf(part.output) !== undefined;

  return (
    <Collapsible
      data-slot="tool-call"
      disabled={!hasBody}
      defaultOpen={defaultOpen && hasBody}
      className="border-b text-sm has-[+[data-widget]]:border-b-0"
    >
      <CollapsibleTrigger className="group/row icons flex min-h-10 w-full items-center gap-2.5 rounded-sm text-left">
        <Icon aria-hidden className="text-muted-foreground" />
        {/*
          The reason of a failure wraps, since the person has to act on it, and the pill follows it. Any other sentence
          keeps to one line: where there is no room for both, the pill wraps out of sight before the sentence is cut.
        */}
        <span
          className={cx(
            'my-2.5 min-w-0 flex-1',
            hasFailed ? 'line-clamp-3' : 'flex h-5 flex-wrap gap-x-2.5 overflow-clip',
          )}
        >
          <span title={heading} className={cx(hasFailed ? 'mr-2.5' : 'max-w-full truncate')}>
            {heading}
          </span>
          {pill && (
            <span className="exact inline-block max-w-56 truncate rounded-full bg-muted px-1.5 align-top text-xs/5! text-muted-foreground">
              {pill}
            </span>
          )}
        </span>
        <ToolStateGlyph
          status={hasFailed ? 'error' : status}
          isInDoubt={told.isInDoubt}
          waiting={isWaiting}
        />
        {hasBody && (
          <>
            <span className="sr-only">{t('ai.chat.tool_body.details')}</span>
            <ChevronDown
              aria-hidden
              className="text-muted-foreground transition-transform duration-150 group-data-panel-open/row:rotate-180"
            />
          </>
        )}
      </CollapsibleTrigger>
      <CollapsibleContent className="duration-150">
        <ToolBody part={told} status={status} waiting={isWaiting} />
      </CollapsibleContent>
    </Collapsible>
  );
});

interface ToolStateGlyphProps {
  status: Status;
  isInDoubt?: boolean;
  waiting: boolean;
}

function ToolStateGlyph({ status, isInDoubt, waiting }: ToolStateGlyphProps) {
  const t = useTranslations('ai.chat');
  // A spinner that only the reader can end would look like a run that hangs.
  if (waiting) return <span className="sr-only">{t('tool_body.waiting')}</span>;
  if (isInDoubt) {
    return (
      <>
        <TriangleAlert aria-hidden className="text-warning" />
        <span className="sr-only">{t('tool_state.in_doubt')}</span>
      </>
    );
  }
  return (
    <>
      {status === 'running' && <Spinner className="text-muted-foreground" />}
      {status === 'error' && <X aria-hidden className="text-destructive" />}
      {status === 'done' && <Check aria-hidden className="text-primary" />}
      <span className="sr-only">{t(`tool_state.${status === 'error' ? 'failed' : status}`)}</span>
    </>
  );
}

interface ToolBodyProps {
  part: ToolCallView & { isInDoubt?: boolean };
  status: Status;
  waiting: boolean;
}

function ToolBody({ part, status, waiting }: ToolBodyProps) {
  const t = useTranslations('ai.chat.tool_body');
  const { input, output, detail, isInDoubt } = part;
  const hasFailed = status === 'error' && !isInDoubt;
  return (
    <div className="flex flex-wrap gap-x-3 gap-y-2 pb-3 pl-6.5">
      {waiting && (
        <ToolBodySection heading={t('details')} isWide>
          <p>{t('waiting')}</p>
        </ToolBodySection>
      )}
      {input !== undefined && (
        <ToolBodySection heading={t('parameters')}>
          <CodeBlock code={jsonPreview(input)} language="json" />
        </ToolBodySection>
      )}
      {output !== undefined && (
        <ToolBodySection heading={t('result')} isWide>
          <CodeBlock code={jsonPreview(output)} language="json" />
        </ToolBodySection>
      )}
      {detail && !awaitsApproval(part) && (
        <ToolBodySection heading={t(isInDoubt ? 'details' : DETAIL_HEADINGS[status])}>
          <Well className={cx(hasFailed && 'text-destructive')}>{detail}</Well>
        </ToolBodySection>
      )}
    </div>
  );
}

function ToolBodySection(props: { heading: string; isWide?: boolean; children: ReactNode }) {
  return (
    <div
      className={cx(
        'grid min-w-0 grow grid-cols-1 grid-rows-[auto_1fr] gap-1',
        props.isWide ? 'basis-full' : 'basis-65',
      )}
    >
      <p className="text-xs font-medium text-muted-foreground">{props.heading}</p>
      {props.children}
    </div>
  );
}
