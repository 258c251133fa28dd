import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { SuperclassGroup } from '@orvelle/app-core/wealth/holdings/list-groups.ts';
import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import type { Side } from '@orvelle/wealth/vocab/record.ts';
import { useId } from 'react';
import { holdingsColumnClass, VALUE_ROOM_CLASS } from './columns.ts';
import { HoldingGroup } from './holding-group.tsx';
import type { RowSettings } from './row-props.ts';

const SECTION_KEY: Record<Side, MessageKey> = {
  ASSET: 'wealth.holdings.section.assets',
  LIABILITY: 'wealth.holdings.section.owed',
};

const HOLDINGS_COLUMN_KEY = {
  name: 'wealth.holdings.column.name',
  value: { ASSET: 'wealth.holdings.column.value', LIABILITY: 'wealth.holdings.column.owed' },
  updated: 'wealth.holdings.column.updated',
  actions: 'wealth.holdings.column.actions',
} as const;

interface HoldingsSectionProps {
  side: Side;
  groups: SuperclassGroup[];
  settings: RowSettings;
  isCollapsed(superclass: string): boolean;
  onToggle(superclass: string): void;
}

/** One side of the book, as one table with a body for each group. */
export function HoldingsSection({ side, groups, settings, isCollapsed, onToggle }: HoldingsSectionProps) {
  const t = useTranslations();
  const headingId = useId();
  if (groups.length === 0) return null;
  const column = holdingsColumnClass(settings.rowAction);

  return (
    <section>
      <h2 id={headingId} className="text-base font-semibold">
        {t(SECTION_KEY[side])}
      </h2>
      <table
        aria-labelledby={headingId}
        className={`mt-2 w-full table-fixed border-separate border-spacing-0 ${VALUE_ROOM_CLASS}`}
      >
        <thead>
          <tr className="text-left text-xs text-muted-foreground *:h-8 *:border-b *:font-medium">
            <th scope="col" className={column.name}>
              {t(HOLDINGS_COLUMN_KEY.name)}
            </th>
            <th scope="col" className={`text-right ${column.value}`}>
              {t(HOLDINGS_COLUMN_KEY.value[side])}
            </th>
            <th scope="col" className={column.updated}>
              {t(HOLDINGS_COLUMN_KEY.updated)}
            </th>
            <th scope="col" className={`relative ${column.actions}`}>
              <span className="sr-only">{t(HOLDINGS_COLUMN_KEY.actions)}</span>
            </th>
          </tr>
        </thead>
        {groups.map((group) => (
          <HoldingGroup
            key={group.superclass}
            group={group}
            settings={settings}
            collapsed={isCollapsed(group.superclass)}
            onToggle={() => onToggle(group.superclass)}
          />
        ))}
      </table>
    </section>
  );
}
