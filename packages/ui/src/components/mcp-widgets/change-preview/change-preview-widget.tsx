import { revealHiddenCharacters } from '@orvelle/ai/hidden-characters.ts';
import type { ToolApprovalPreview } from '@orvelle/ai/tool-approval.ts';
import {
  endOfWrite,
  usePreviewConfirm,
  type WidgetWrite,
  type WriteEnd,
} from '@orvelle/app-core/mcp-app/use-preview-confirm.ts';
import { CircleCheck, TriangleAlert } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import { ApprovalCard } from '../approval-card.tsx';
import { Muted, RuledRows, SkeletonCard, WidgetCard, WidgetHeader } from '../widget-card.tsx';
import { WealthState } from '../widget-state.tsx';
import { useWording, type WidgetProps, type WidgetTranslate, type Wording } from '../wording.ts';
import { commitArguments, readWrite, type WriteSummary, writeToolOf } from './read-write.ts';

const SKELETON = <SkeletonCard bars={['h-4 w-1/3', 'h-4 w-2/3', 'h-4 w-1/2']} />;

interface CommitProps extends WidgetProps, WidgetWrite {
  preview: ToolApprovalPreview;
  warnings: string[];
  wording: Wording;
}

/** Shows what a write did, or what it would do, with the button that makes it. */
export function ChangePreviewWidget(props: WidgetProps) {
  const { view, t } = props;
  const wording = useWording(props);
  return (
    <WealthState {...props} loading={SKELETON} refusalTitle={t('change_preview.refused_title')}>
      {(data) => {
        const toolName = writeToolOf(view.toolName, data);
        const summary = readWrite(toolName, data, wording);
        if (!summary) return null;
        if (!summary.preview) return <WrittenCard summary={summary} t={t} />;
        if (!view.input) return SKELETON;

        const args = commitArguments(view.input, summary.confirmToken);
        const preview = { input: JSON.stringify(args), items: summary.items, digest: '' };
        const Commit = view.approvals ? InAppCommit : HostCommit;
        return <Commit {...props} {...{ toolName, args, preview, wording }} warnings={summary.warnings} />;
      }}
    </WealthState>
  );
}

/** On an outside host, Confirm sends the commit. */
function HostCommit({ view, t, toolName, args, preview, warnings, wording }: CommitProps) {
  const [state, setState] = useState<{ phase: 'ready' | 'confirming' } | WriteEnd>({ phase: 'ready' });
  const [isClosed, setIsClosed] = useState(false);

  async function confirm() {
    if (state.phase !== 'ready') return;
    setState({ phase: 'confirming' });
    const end = endOfWrite(await view.callTool(toolName, args));
    setState(end.phase === 'error' ? { ...end, changed: false } : end);
  }

  const written = state.phase === 'done' && readWrite(toolName, state.data, wording);
  if (written) return <WrittenCard summary={written} t={t} />;
  if (isClosed && state.phase === 'done') return <Muted>{t('approval.done')}</Muted>;
  if (isClosed) return <Cancelled t={t} isInDoubt={state.phase === 'error' && state.isInDoubt} />;
  return (
    <Review
      state={state.phase === 'done' || state.phase === 'error' ? state : { ...state, preview }}
      t={t}
      warnings={warnings}
      onConfirm={confirm}
      onCancel={() => setIsClosed(true)}
    />
  );
}

/** In the chat, Confirm only asks for the write, which runs once it is approved on the chat's own card. */
function InAppCommit({ view, t, toolName, args, preview, warnings, wording }: CommitProps) {
  const write = usePreviewConfirm(view);
  const { state } = write;
  const [isCancelled, setIsCancelled] = useState(false);
  const [wasInDoubt, setWasInDoubt] = useState(false);
  if (state.phase === 'error' && state.isInDoubt && !wasInDoubt) setWasInDoubt(true);
  const hold = () => write.preview(toolName, args);

  // Another card of this call may have made the change. An Approve card that is shown
  // stays until it is answered.
  const made = state.phase === 'done' ? state : state.phase !== 'ready' && view.commit?.made;
  if (made) {
    const written = readWrite(toolName, made.data, wording);
    return written ? <WrittenCard summary={written} t={t} /> : <Muted>{t('approval.done')}</Muted>;
  }
  const isInDoubt = wasInDoubt || Boolean(view.commit?.unanswered);
  if (isCancelled) return <Cancelled t={t} isInDoubt={isInDoubt} knowsPast={view.commit?.isComplete} />;
  const isIdle = state.phase === 'idle';
  // A later try that has failed says nothing about an earlier one whose answer was lost.
  const shown = state.phase === 'error' && isInDoubt ? { ...state, isInDoubt } : state;
  return (
    <Review
      state={isIdle ? { phase: 'ready', preview } : shown}
      t={t}
      warnings={warnings}
      onConfirm={hold}
      onCancel={isIdle ? () => setIsCancelled(true) : write.reset}
      onRetry={hold}
      onSettled={write.settle}
    />
  );
}

interface CancelledProps {
  t: WidgetTranslate;
  isInDoubt?: boolean;
  /** False when an earlier card of this call may have saved the change unseen. */
  knowsPast?: boolean;
}

function Cancelled({ t, isInDoubt, knowsPast }: CancelledProps) {
  const line = knowsPast ? 'change_preview.cancelled' : 'change_preview.cancelled_unsure';
  return <Muted role="status">{t(isInDoubt ? 'approval.unknown' : line)}</Muted>;
}

function Review({ warnings, ...card }: ComponentProps<typeof ApprovalCard> & { warnings: string[] }) {
  return (
    <div className="flex flex-col gap-2.5">
      <ApprovalCard {...card} />
      <Warnings warnings={warnings} t={card.t} />
    </div>
  );
}

function WrittenCard({ summary, t }: { summary: WriteSummary; t: WidgetTranslate }) {
  const { items, warnings, isAllRefused, wasSavedBefore } = summary;
  const savedTitle = wasSavedBefore ? 'change_preview.saved_before_title' : 'change_preview.saved_title';
  const title = t(isAllRefused ? 'change_preview.refused_title' : savedTitle);
  const icon = isAllRefused ? (
    <TriangleAlert aria-hidden className="text-destructive" />
  ) : (
    <CircleCheck aria-hidden className="text-primary" />
  );
  return (
    <WidgetCard name={title}>
      <WidgetHeader icon={icon} title={title} />
      <RuledRows>
        {items.map(({ label, target, after }, place) => (
          <li key={place} className="flex flex-wrap justify-between gap-x-3 wrap-anywhere">
            <span className="text-muted-foreground">
              {label}
              {target && ' · '}
              {target && (
                <span className="font-medium text-foreground">{revealHiddenCharacters(target.label)}</span>
              )}
            </span>
            {after && <span className="figures ml-auto font-medium">{revealHiddenCharacters(after)}</span>}
          </li>
        ))}
      </RuledRows>
      <Warnings warnings={warnings} t={t} />
    </WidgetCard>
  );
}

function Warnings({ warnings, t }: { warnings: string[]; t: WidgetTranslate }) {
  if (warnings.length === 0) return null;
  return (
    <ul
      aria-label={t('change_preview.warnings')}
      className="list-disc space-y-1 pl-4 text-sm wrap-anywhere text-muted-foreground marker:text-warning"
    >
      {warnings.map((warning, place) => (
        <li key={place}>{revealHiddenCharacters(warning)}</li>
      ))}
    </ul>
  );
}
