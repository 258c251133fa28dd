import { useTDynamic, useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { LedgerEntry } from '@orvelle/app-core/wealth/activity-rows.ts';
import { formatDated } from '@orvelle/app-core/wealth/format.ts';
import { deltaText, ledgerLines } from '@orvelle/app-core/wealth/holding/ledger-lines.ts';
import { activityLabelKey } from '@orvelle/app-core/wealth/presentation.ts';
import type { PositionUnit, Side } from '@orvelle/wealth/vocab/record.ts';
import type { LedgerRow } from '@orvelle/wealth/wire/holdings.ts';
import { useId, useMemo } from 'react';
import { Button } from '../../ui/button.tsx';
import { EmptyState } from '../../ui/empty-state.tsx';
import { ActivityIcon } from '../activity/activity-icon.tsx';
import { EvidenceWord } from '../freshness/evidence-word.tsx';
import { useMoneyOptions } from '../use-money-options.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';
import { undoReceipt } from '../writes/holding-writes.ts';
import { useWealthWrite } from '../writes/use-wealth-write.ts';
import { HoldingCard } from './holding-card.tsx';

interface LedgerCardProps {
  /** The holding's name. */
  name: string;
  /** Newest first. */
  activity: readonly LedgerRow[];
  unit: PositionUnit;
  side: Side;
  onUndone(): unknown;
}

/** Offers "Undo" at any age: whether a receipt can still be taken back is the service's to say. */
export function LedgerCard({ name, activity, unit, side, onUndone }: LedgerCardProps) {
  const t = useTranslations();
  const { readOnly } = useWorkspaceAccess();
  const write = useWealthWrite();
  const lines = useMemo(() => ledgerLines(activity, !readOnly), [activity, readOnly]);

  const undo = (receiptId: string) =>
    write.run(
      { ...undoReceipt(receiptId, 'code'), about: name },
      ({ wasDismissed }) => wasDismissed || onUndone(),
    );

  return (
    <HoldingCard title={t('wealth.holding.ledger_title')} className="@container/ledger">
      {lines.length === 0 ? (
        <EmptyState variant="bare" size="compact" title={t('wealth.common.nothing_recorded')} />
      ) : (
        <ul className="grid-cols-[minmax(0,1fr)_auto_auto_auto] @min-[28rem]/ledger:grid">
          {lines.map((line) => (
            <LedgerLine
              key={line.row.id}
              {...line}
              {...{ unit, side }}
              isUndoing={write.isBusy}
              onUndo={undo}
            />
          ))}
        </ul>
      )}
    </HoldingCard>
  );
}

interface LedgerLineProps extends LedgerEntry, Pick<LedgerCardProps, 'unit' | 'side'> {
  isUndoing: boolean;
  onUndo(receiptId: string): void;
}

/** In a wide card the lines share their columns; in a narrow one the figures go below the kind. */
function LedgerLine({ row, count, undoable, unit, side, isUndoing, onUndo }: LedgerLineProps) {
  const t = useTDynamic();
  const options = useMoneyOptions();
  const id = useId();
  const nameIds = `${id}-kind ${id}-amount ${id}-day`;
  const { kind, receiptId } = row;
  return (
    <li className="col-span-full flex flex-wrap items-center border-b py-3 last:border-0 @min-[28rem]/ledger:grid @min-[28rem]/ledger:grid-cols-subgrid">
      <div className="flex w-full items-center gap-4">
        <ActivityIcon kind={kind} />
        <div className="flex min-w-0 flex-col items-start">
          <p id={`${id}-kind`} className="font-medium">
            {t(activityLabelKey(kind, side))}{' '}
            {count > 1 && (
              <span className="figures text-xs font-normal text-muted-foreground">
                {t('wealth.holding.activity_repeat', { count })}
              </span>
            )}
          </p>
          <EvidenceWord evidence={row.evidence} describedBy={nameIds} />
        </div>
      </div>
      <p
        id={`${id}-amount`}
        className="figures min-w-0 pl-8 font-medium wrap-anywhere @min-[28rem]/ledger:pl-4 @min-[28rem]/ledger:text-right"
      >
        {deltaText(row, unit, t, options)}
      </p>
      <p id={`${id}-day`} className="figures ml-auto pl-6 text-muted-foreground">
        {formatDated(row.occurredOn, row.precision, { locale: options.locale, unknownLabel: options.dash })}
      </p>
      {undoable && receiptId != null && (
        <Button
          variant="ghost"
          focusableWhenDisabled
          size="sm"
          className="-my-1.5 -mr-3 ml-2"
          aria-describedby={nameIds}
          disabled={isUndoing}
          onClick={() => onUndo(receiptId)}
        >
          {t('wealth.holding.undo')}
        </Button>
      )}
    </li>
  );
}
