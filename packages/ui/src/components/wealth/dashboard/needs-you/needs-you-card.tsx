import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { NeedsYouRow } from '@orvelle/app-core/wealth/needs-you-rows.ts';
import { config } from '@orvelle/config/app-config.ts';
import { lazy, useState } from 'react';
import { LazyDialog } from '../../../ui/lazy-dialog.tsx';
import { useCanConnectAi } from '../../frame/connect-ai-button.tsx';
import { FoldToggle } from '../../frame/fold-toggle.tsx';
import { RULED_LIST, TitledCard } from '../../frame/titled-card.tsx';
import { Link } from '../../navigation.tsx';
import { useMoneyOptions } from '../../use-money-options.ts';
import { useWorkspaceAccess } from '../../workspace-access.tsx';
import { AccountNeed } from './account-need.tsx';
import { BankNeed } from './bank-need.tsx';
import { HoldingNeed } from './holding-need.tsx';
import { useConfirmations } from './use-confirmations.ts';
import { type Doors, useDoors } from './use-doors.ts';

// Forms load when one is first opened, so that they are no part of the first screen's script.
const DoorDialog = lazy(async () => ({ default: (await import('./door-dialog.tsx')).DoorDialog }));

/**
 * How many rows show at first. The rest unfold in place, since no filter of the holdings list would show
 * banks and accounts too.
 */
export const MAX_ROWS = 3;

interface NeedsYouCardProps {
  rows: readonly NeedsYouRow[];
  /** The day by the service's clock. */
  today: string;
}

export function NeedsYouCard(props: NeedsYouCardProps) {
  const doors = useDoors();
  return (
    <>
      {props.rows.length > 0 && <Needs {...props} doors={doors} />}
      {/* Drawn beside the card and not in it, so that what is typed into the dialog outlasts the card's last
          row. */}
      {doors.door && (
        <LazyDialog open={doors.isOpen} onLate={() => doors.setOpen(false)}>
          <DoorDialog
            // While a write is unanswered, its dialog keeps to the figures that were sent. So each holding
            // gets a dialog of its own.
            key={doors.door.holding.id}
            door={doors.door}
            open={doors.isOpen}
            onOpenChange={doors.setOpen}
          />
        </LazyDialog>
      )}
    </>
  );
}

function Needs({ rows, today, doors }: NeedsYouCardProps & { doors: Doors }) {
  const t = useTranslations();
  const wording = { t, options: useMoneyOptions(), today };
  const confirmations = useConfirmations();
  const [isUnfolded, setUnfolded] = useState(false);

  function draw(row: NeedsYouRow) {
    switch (row.kind) {
      case 'BANK':
        return <BankNeed key={`${row.connectionId} ${row.reason}`} row={row} wording={wording} />;
      case 'ACCOUNT':
        return <AccountNeed key={row.accountId} row={row} wording={wording} />;
      case 'HOLDING':
        return (
          <HoldingNeed key={`${row.holdingId} ${row.reason}`} {...{ row, wording, confirmations, doors }} />
        );
    }
  }

  return (
    <TitledCard title={t('wealth.dashboard.needs_you')}>
      <ul className={RULED_LIST}>{(isUnfolded ? rows : rows.slice(0, MAX_ROWS)).map(draw)}</ul>
      {rows.length > MAX_ROWS && (
        <FoldToggle isUnfolded={isUnfolded} onChange={setUnfolded}>
          {isUnfolded
            ? t('wealth.dashboard.needs_you_fewer')
            : t('wealth.dashboard.needs_you_all', { count: rows.length })}
        </FoldToggle>
      )}
      <OwnAiOffer />
    </TitledCard>
  );
}

function OwnAiOffer() {
  const t = useTranslations();
  const canConnectAi = useCanConnectAi();
  const { readOnly } = useWorkspaceAccess();
  if (readOnly || !canConnectAi) return null;
  return (
    <p className="mt-auto pt-4 text-xs text-muted-foreground">
      {t('wealth.dashboard.needs_you_own_ai')}{' '}
      <Link
        href={config.routes.settingsMcp}
        className="font-medium text-primary underline underline-offset-4"
      >
        {t('wealth.connect_ai.cta')}
      </Link>
    </p>
  );
}
