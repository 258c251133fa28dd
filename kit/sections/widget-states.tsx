import type { WidgetViewId } from '@orvelle/app-core/api/widget-routes.ts';
import type { WritePhase } from '@orvelle/app-core/mcp-app/use-preview-confirm.ts';
import type { McpAppView } from '@orvelle/app-core/mcp-app/view.ts';
import { ApprovalCard as ChatApprovalCard } from '@orvelle/ui/components/ai/cards/approval-card.tsx';
import { ApprovalCard } from '@orvelle/ui/components/mcp-widgets/approval-card.tsx';
import * as answers from '@orvelle/ui/components/mcp-widgets/test-answers.ts';
import { SquareDashed } from 'lucide-react';
import type { Section } from '../section.ts';
import { Specimen } from '../specimen.tsx';
import { WIDGET_IDS, Widget } from '../widget-specimen.tsx';

export const section: Section = { title: 'Widget states', icon: SquareDashed, Specimens };

const { t, viewOf, portfolio, history, holding, spending, changePreview: preview } = answers;
const STACK = 'flex-col flex-nowrap items-stretch gap-4';

const failing = { callTool: async () => ({ error: 'The app answered 503.' }) };
const pending = { callTool: () => new Promise<never>(() => {}) };

const STATES: [string, WidgetViewId, ...McpAppView[]][] = [
  [
    'Net worth: empty, awaiting a rate, re-stated',
    'net-worth',
    viewOf({ ...portfolio, counts: {} }),
    viewOf({ ...portfolio, changeSuspended: true, awaitingCurrencies: ['RON'], bySuperclass: {} }, pending),
    viewOf({ ...history, netWorth: { points: [], restating: true } }, pending),
  ],
  [
    'Net worth: a half has failed',
    'net-worth',
    viewOf(portfolio, failing),
    viewOf(
      { ...history, range: { from: '2026-12-01', to: '2026-12-26' }, netWorth: { points: [] } },
      failing,
    ),
  ],
  [
    'Holding: without a value, archived',
    'holding',
    viewOf({ id: 'a', name: 'Watch', currency: 'EUR', value: {}, freshness: { freshness: 'overdue' } }),
    viewOf({ ...holding, status: 'ARCHIVED', unpriced: true, valueHistory: [], recentActivity: [] }),
  ],
  [
    'Spending: no bank, an empty period',
    'spending',
    viewOf({ ...spending, hasData: false }),
    viewOf({ ...spending, totals: { spent: '0', income: '0', saved: '0' }, groups: [] }, failing),
  ],
  [
    'Written',
    'change-preview',
    ...[answers.recorded, answers.upserted, answers.listed].map((data) => viewOf(data)),
  ],
  [
    'In place of an answer',
    'change-preview',
    viewOf(null),
    viewOf(null, { status: 'cancelled' }),
    viewOf(null, { status: 'error' }),
    viewOf(null, { result: { error: 'tool_failed: no.' } }),
    viewOf(null, {
      result: { error: '{"error":"not_found","message":"There is no holding of that name."}' },
    }),
  ],
  ['Nothing to update', 'needs-update', viewOf({ items: [] })],
  ['No invitations', 'invitations', viewOf({ invitations: [] })],
  [
    'Members that are not listed',
    'organization',
    viewOf({ ...answers.organization, members: [], invitations: [] }),
  ],
  ...WIDGET_IDS.map((id): (typeof STATES)[number] => [
    `Waiting: ${id}`,
    id,
    viewOf(null, { status: 'waiting' }),
  ]),
];

const WRITES: WritePhase[] = [
  { phase: 'previewing' },
  { phase: 'confirming', preview },
  { phase: 'ready', preview: { ...preview, problem: 'refused' } },
  { phase: 'done', data: null },
  { phase: 'error', error: 'tool_failed: That invitation has expired.', changed: false },
  { phase: 'error', error: '', changed: true },
  { phase: 'error', error: '', changed: false, isInDoubt: true },
];

const nothing = () => {};

function Specimens() {
  return (
    <>
      {STATES.map(([title, id, ...views]) => (
        <Specimen key={title} title={title} className={STACK}>
          {views.map((view, place) => (
            <Widget key={place} id={id} view={view} />
          ))}
        </Specimen>
      ))}
      <Specimen title="A write, step by step" className={STACK}>
        {WRITES.map((state, place) => (
          <ApprovalCard
            key={place}
            state={state}
            t={t}
            onConfirm={nothing}
            onCancel={nothing}
            onRetry={nothing}
          />
        ))}
      </Specimen>
      <Specimen title="Held for the chat's own card" className={STACK}>
        <ChatApprovalCard
          part={{ kind: 'approval', runId: 'kit', toolCallId: 'kit', toolName: 'wealth_record', preview }}
          onAnswer={async () => 'accepted'}
        />
      </Specimen>
    </>
  );
}
