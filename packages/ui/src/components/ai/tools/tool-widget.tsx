import type { ToolCallView } from '@orvelle/ai/chat-view-message.ts';
import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import {
  inAppWidgetsEnabled,
  useInAppApprovalDecider,
  useInAppWidgetId,
  useInAppWidgetView,
} from '@orvelle/app-core/mcp-app/in-app-widgets.ts';
import { Component, memo, type ReactNode, use, useCallback, useMemo, useSyncExternalStore } from 'react';
import { InAppApproval, type InAppApprovalSlot } from '../../mcp-widgets/in-app-approval.ts';
import {
  isWidgetViewId,
  useWidgetView,
  WIDGET_VIEW_LOADERS,
  type WidgetViewId,
} from '../../mcp-widgets/widget-views.ts';
import { widgetTranslator } from '../../mcp-widgets/wording.ts';
import { ApprovalCard } from '../cards/approval-card.tsx';
import { ToolWidgetHost } from './tool-widget-host.ts';

type Host = { translator: Translator; locale: string };

/** The picture of a finished call's answer, under its row. Wherever there is none, the row stands alone. */
export const ToolWidget = memo(({ part }: { part: ToolCallView }) => {
  const host = use(ToolWidgetHost);
  if (!host || !inAppWidgetsEnabled() || part.status !== 'done' || part.answer === undefined) return null;
  return <ToolWidgetFor part={part} host={host} />;
});

function ToolWidgetFor({ part: { name, input, answer }, host }: { part: ToolCallView; host: Host }) {
  const id = useInAppWidgetId(name);
  if (!isWidgetViewId(id)) return null;
  // By value: a streaming turn copies its parts with every word. And what was decided on one call's card must
  // never pass to another call that moves into its place.
  const call = JSON.stringify({ name, input, output: answer });
  return (
    <WidgetBoundary key={call}>
      <LinkedWidget id={id} call={call} host={host} />
    </WidgetBoundary>
  );
}

const LinkedWidget = memo(({ id, call, host }: { id: WidgetViewId; call: string; host: Host }) => {
  const View = useWidgetView(WIDGET_VIEW_LOADERS[id]);
  const theme = useDocumentTheme();
  const part = useMemo(() => JSON.parse(call), [call]);
  const view = useInAppWidgetView(part, { theme, locale: host.locale });
  const t = useMemo(() => widgetTranslator(host.translator), [host.translator]);
  const slot = useApprovalSlot();
  if (!View) return null;
  return (
    <div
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

function useApprovalSlot() {
  const decide = useInAppApprovalDecider();
  return useCallback<InAppApprovalSlot>(
    (approval, onSettled) => (
      <ApprovalCard
        key={approval.toolCallId}
        part={{ kind: 'approval', ...approval }}
        onAnswer={async ({ approved, digest }) => {
          const decision = await decide(approval, approved, digest);
          await onSettled?.(approval, approved, decision);
          return decision.outcome;
        }}
      />
    ),
    [decide],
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
