import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { type RecentChange, recentChanges } from '@orvelle/app-core/wealth/activity-rows.ts';
import type { UnitLabels } from '@orvelle/app-core/wealth/format.ts';
import type { RecentItem, RecentReceipt } from '@orvelle/wealth/wire/dashboard.ts';
import type { ReactNode, Ref } from 'react';
import { Button } from '../../ui/button.tsx';
import { EmptyState } from '../../ui/empty-state.tsx';
import { RULED_LIST, TitledCard } from '../frame/titled-card.tsx';
import { useWorkspaceAccess } from '../workspace-access.tsx';
import { undoReceipt } from '../writes/holding-writes.ts';
import { useWealthWrite } from '../writes/use-wealth-write.ts';
import { RecentRow, recentRowNameIds } from './recent-row.tsx';
import { useUnitLabels } from './use-unit-labels.ts';

interface RecentActivityProps {
  ref?: Ref<HTMLDivElement>;
  /** Newest first. */
  items: readonly RecentItem[];
  receipts?: readonly RecentReceipt[] | null;
  baseCurrency: string;
  /** Stands under the list. */
  children?: ReactNode;
}

const namesOf = (rows: readonly RecentItem[]) =>
  [...new Set(rows.flatMap(({ holdingName }) => holdingName ?? []))].join(', ');

/** What changed lately, with one Undo for each change however many rows it wrote. */
export function RecentActivity({ ref, items, receipts, baseCurrency, children }: RecentActivityProps) {
  const t = useTranslations();
  const unitLabels = useUnitLabels();
  const { readOnly } = useWorkspaceAccess();
  const write = useWealthWrite();
  const changes = recentChanges(items, receipts ?? []);
  const offersUndo = !readOnly && changes.some((change) => change.undoReceiptId);

  const undoOf = ({ undoReceiptId, rows, wrote }: RecentChange) =>
    undoReceiptId !== null && (
      <Button
        variant="ghost"
        focusableWhenDisabled
        size="xs"
        aria-describedby={rows.map(recentRowNameIds).join(' ')}
        disabled={write.isBusy}
        onClick={() => write.run({ ...undoReceipt(undoReceiptId), about: namesOf(rows) })}
      >
        {wrote > 1
          ? t('wealth.dashboard.undo_change_many', { count: wrote })
          : t('wealth.dashboard.undo_change')}
      </Button>
    );

  return (
    <TitledCard ref={ref} title={t('wealth.dashboard.recent')} className="scroll-mt-6">
      {changes.length === 0 ? (
        <EmptyState variant="bare" size="compact" title={t('wealth.common.nothing_recorded')} />
      ) : (
        <ul className={RULED_LIST}>
          {changes.map((change) => (
            <Change
              key={change.id}
              change={change}
              baseCurrency={baseCurrency}
              unitLabels={unitLabels}
              hasUndoColumn={offersUndo}
              undo={offersUndo && undoOf(change)}
            />
          ))}
        </ul>
      )}
      {children}
    </TitledCard>
  );
}

interface ChangeProps {
  change: RecentChange;
  baseCurrency: string;
  unitLabels: UnitLabels;
  /**
   * Whether any change in the list can be undone. Every row then leaves room for a button, so that figures
   * and days line up.
   */
  hasUndoColumn: boolean;
  undo: ReactNode;
}

function Change({ change: { rows, wrote }, hasUndoColumn, undo, ...rowProps }: ChangeProps) {
  const t = useTranslations();
  const isOneRow = rows.length === 1;
  const trailing = hasUndoColumn && (
    <div className="-mr-2 flex justify-end @min-[45rem]/main:min-w-26">{isOneRow && undo}</div>
  );
  return (
    <li className="flex flex-col gap-2">
      {rows.map((row) => (
        <RecentRow key={row.id} row={row} trailing={trailing} {...rowProps} />
      ))}
      {!isOneRow && undo && (
        <div className="-mr-2 flex items-center justify-end gap-2 text-xs text-muted-foreground">
          {wrote > rows.length && (
            <span>{t('wealth.dashboard.change_rows_more', { count: wrote - rows.length })}</span>
          )}
          {undo}
        </div>
      )}
    </li>
  );
}
