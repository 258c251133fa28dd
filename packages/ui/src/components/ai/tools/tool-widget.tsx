import type { ToolCallView } from '@orvelle/ai/chat-view-message.ts';
import type { WidgetViewId } from '@orvelle/app-core/api/widget-routes.ts';
import type { Translate } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { type CommitStore, recordApprove, useCommitStore } from '@orvelle/app-core/mcp-app/commit-record.ts';
import {
  inAppWidgetsEnabled,
  useInAppApprovalDecider,
  useInAppWidgetId,
  useInAppWidgetView,
} from '@orvelle/app-core/mcp-app/in-app-widgets.ts';
import { fieldsOf } from '@orvelle/utils/helpers/records.ts';
import { Component, memo, type ReactNode, use, useCallback, useMemo, useSyncExternalStore } from 'react';
import { InAppApproval, type InAppApprovalSlot } from '../../mcp-widgets/in-app-approval.ts';
import { isWidgetViewId, useWidgetView, WIDGET_VIEW_LOADERS } from '../../mcp-widgets/widget-views.ts';
import { widgetTranslator } from '../../mcp-widgets/wording.ts';
import { ApprovalCard } from '../cards/approval-card.tsx';
import { useHeldLog } from '../transcript/conversation.tsx';
import { ToolWidgetHost } from './tool-widget-host.ts';

type Host = { t: Translate; locale: string };

interface ToolWidgetProps {
  part: ToolCallView;
  isOfSeenRun?: boolean;
}

interface LinkedWidgetProps {
  id: WidgetViewId;
  call: string;
  host: Host;
  commits: CommitStore | null;
}

const watchNothing = () => () => {};

/** The widget that shows a tool call's answer, below its row. A tool without a widget has only the row. */
export const ToolWidget = memo(({ part, isOfSeenRun }: ToolWidgetProps) => {
  const host = use(ToolWidgetHost);
  if (!host || !inAppWidgetsEnabled() || part.status !== 'done' || part.answer === undefined) return null;
  return <ToolWidgetFor part={part} isOfSeenRun={isOfSeenRun} host={host} />;
});

function ToolWidgetFor({ part, isOfSeenRun = false, host }: ToolWidgetProps & { host: Host }) {
  const { name, input, answer } = part;
  const id = useInAppWidgetId(name);
  // The call is compared by value, since a streaming turn copies its parts with every word. It is also the
  // React key, or a decision on one call's card would pass to the next call in its place.
  const call = JSON.stringify({ name, input, output: answer });
  const commits = useCommitStore(fieldsOf(answer).preview === true ? call : null, isOfSeenRun);
  if (!isWidgetViewId(id)) return null;
  return (
    <WidgetBoundary key={call}>
      <LinkedWidget id={id} call={call} host={host} commits={commits} />
    </WidgetBoundary>
  );
}

const LinkedWidget = memo(({ id, call, host, commits }: LinkedWidgetProps) => {
  const View = useWidgetView(WIDGET_VIEW_LOADERS[id]);
  const theme = useDocumentTheme();
  const part = useMemo(() => JSON.parse(call), [call]);
  const commit = useSyncExternalStore(commits?.subscribe ?? watchNothing, () => commits?.getState());
  const view = useInAppWidgetView(part, { theme, locale: host.locale, commit });
  const t = useMemo(() => widgetTranslator(host), [host]);
  const slot = useApprovalSlot(commits);
  const heldLog = useHeldLog();
  if (!View) return null;
  return (
    <div
      ref={heldLog}
      data-widget={id}
      data-theme={theme}
      className="text-foreground transition-opacity duration-100 not-last:border-b not-last:pb-4 starting:opacity-0"
    >
      <InAppApproval value={slot}>
        <View view={view} t={t} />
      </InAppApproval>
    </div>
  );
});

function useApprovalSlot(commits: CommitStore | null) {
  const decide = useInAppApprovalDecider();
  return useCallback<InAppApprovalSlot>(
    (approval, onSettled) => (
      <ApprovalCard
        key={approval.toolCallId}
        part={{ kind: 'approval', ...approval }}
        onAnswer={async ({ approved, digest }) => {
          const send = () => decide(approval, approved, digest);
          const decision = await (approved && commits ? recordApprove(commits, send) : send());
          await onSettled?.(approval, approved, decision);
          return decision.outcome;
        }}
      />
    ),
    [decide, commits],
  );
}

function watchRootClass(onChange: () => void) {
  const observer = new MutationObserver(onChange);
  observer.observe(document.documentElement, { attributeFilter: ['class'] });
  return () => observer.disconnect();
}

const useDocumentTheme = () =>
  useSyncExternalStore(watchRootClass, () =>
    document.documentElement.classList.contains('dark') ? 'dark' : 'light',
  );

class WidgetBoundary extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override render() {
    return this.state.hasFailed ? null : this.props.children;
  }
}
