import type { McpAppView } from '@orvelle/app-core/mcp-app/view.ts';
import { CircleCheck, ClockAlert } from 'lucide-react';
import { useState } from 'react';
import { isRepeatedClick } from '../../../lib/stray-press.ts';
import { Button } from '../../ui/button.tsx';
import { sameWorkspace } from '../readers.ts';
import { readTool } from '../use-follow-up.ts';
import {
  Muted,
  Name,
  OpenInApp,
  RowWithActions,
  RuledRows,
  Section,
  SkeletonCard,
  StateBadge,
  WidgetCard,
  WidgetHeader,
} from '../widget-card.tsx';
import { WealthState } from '../widget-state.tsx';
import { useWording, type WidgetProps } from '../wording.ts';
import { bankLine, datesLine, type NeedsPage, readNeeds, reasonLine } from './read-needs.ts';

const PAGE_SIZE = 10;
const ROW_BARS = ['h-4 w-1/2', '-mt-2 h-3 w-3/4'];

export function NeedsUpdateWidget(props: WidgetProps) {
  return (
    <WealthState
      {...props}
      loading={<SkeletonCard bars={['h-4 w-32', ...ROW_BARS, ...ROW_BARS, ...ROW_BARS]} />}
    >
      {(data) => {
        const first = readNeeds(data);
        return first && <NeedsCard {...props} first={first} />;
      }}
    </WealthState>
  );
}

/** Later pages add items and move the cursor. Everything else stays as the first answer had it. */
function usePages({ callTool, input }: McpAppView, first: NeedsPage) {
  const [{ items, nextCursor: cursor }, setShown] = useState<Pick<NeedsPage, 'items' | 'nextCursor'>>(first);
  const [paging, setPaging] = useState<'idle' | 'loading' | 'failed'>('idle');

  async function more() {
    if (isRepeatedClick()) return;
    setPaging('loading');
    const args = {
      ...sameWorkspace(input),
      ...(first.kind && { kind: first.kind }),
      cursor,
      limit: PAGE_SIZE,
    };
    const page = await readTool(callTool, 'wealth_incomplete', args, readNeeds);
    setPaging(page.status === 'ready' ? 'idle' : 'failed');
    if (page.status !== 'ready') return;
    const added = page.value.items.filter(
      ({ holdingId }) => !items.some((item) => item.holdingId === holdingId),
    );
    setShown({ items: [...items, ...added], nextCursor: page.value.nextCursor });
  }

  return { items, paging, more: cursor === null ? null : more };
}

function NeedsCard(props: WidgetProps & { first: NeedsPage }) {
  const { view, t, first } = props;
  const { total, counts, banks } = first;
  const wording = useWording(props);
  const { items, paging, more } = usePages(view, first);
  const badges = (['overdue', 'due', 'other'] as const).filter((name) => total !== 0 && counts[name] !== 0);

  return (
    <WidgetCard name={t('needs_update.title')}>
      <WidgetHeader icon={<ClockAlert aria-hidden />} title={t('needs_update.title')}>
        {total !== 0 && <Muted>{t('needs_update.count', { count: total })}</Muted>}
      </WidgetHeader>
      {badges.length > 0 && (
        <div className="-mt-1 flex flex-wrap gap-2">
          {badges.map((name) => (
            <StateBadge key={name} freshness={name === 'other' ? null : name}>
              {t(`needs_update.${name}`, { count: counts[name] })}
            </StateBadge>
          ))}
        </div>
      )}
      {total === 0 && banks.length === 0 && (
        <p className="icons flex items-center gap-2.5">
          <CircleCheck aria-hidden className="text-primary" />
          {t('wealth.dashboard.all_current')}
        </p>
      )}
      {items.length > 0 && (
        <RuledRows className="border-t pt-3">
          {items.map((item) => (
            <li key={item.holdingId}>
              <RowWithActions
                actions={<OpenInApp view={view} url={item.url} label={t('wealth.needs.action.open')} />}
              >
                <Name>{item.name}</Name>
                <Muted>{reasonLine(item, wording)}</Muted>
                <Muted className="mt-0.5 text-xs">{datesLine(item, wording)}</Muted>
              </RowWithActions>
            </li>
          ))}
        </RuledRows>
      )}
      {more && (
        <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
          <Button variant="outline" size="sm" loading={paging === 'loading'} onClick={more}>
            {t('needs_update.more', { count: Math.max(0, total - items.length) })}
          </Button>
          {paging === 'failed' && <Muted role="alert">{t('needs_update.more_failed')}</Muted>}
        </div>
      )}
      {banks.length > 0 && (
        <Section title={t('needs_update.banks_title')}>
          <RuledRows>
            {banks.map((bank) => (
              <li key={bank.connectionId}>
                <Name>{bank.bank}</Name>
                <Muted>{bankLine(bank, wording)}</Muted>
              </li>
            ))}
          </RuledRows>
        </Section>
      )}
    </WidgetCard>
  );
}
