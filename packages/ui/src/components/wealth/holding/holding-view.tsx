import { useIsMounted } from '@orvelle/app-core/hooks/use-is-mounted.ts';
import { isLive, valueAction } from '@orvelle/app-core/wealth/holding/holding-actions.ts';
import { chartSeriesInRange } from '@orvelle/app-core/wealth/value-history.ts';
import { config } from '@orvelle/config/app-config.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { useEffect, useMemo, useState } from 'react';
import { cx } from '../../../lib/cx.ts';
import { HOLDING_PAGE_GRID } from '../frame/page-frame.ts';
import { useRouter } from '../navigation.tsx';
import { HoldingDialogs } from './dialogs/holding-dialogs.tsx';
import { useHoldingDialogs } from './dialogs/use-holding-dialogs.ts';
import { FactsCard } from './facts/facts-card.tsx';
import { CADENCE_ANCHOR, focusCadence } from './focus-cadence.ts';
import { HoldingHeader } from './holding-header.tsx';
import { HoldingValueChart } from './holding-value-chart.tsx';
import { HoldingValueHero } from './holding-value-hero.tsx';
import { LedgerCard } from './ledger-card.tsx';
import { CollateralCard, CounterpartyCard, OwnershipCard } from './relation-cards.tsx';
import { useHolding } from './use-holding.ts';

interface HoldingViewProps {
  initial: HoldingDetail;
  /** The fragment of the address that led here. */
  fragment?: string;
}

/**
 * The keys of writes, open dialogs and the chosen range belong to one holding, so `WealthScreen` mounts this
 * anew for each.
 */
export function HoldingView({ initial, fragment }: HoldingViewProps) {
  const router = useRouter();
  const isMounted = useIsMounted();
  const { detail, isOutdated, hasReadFailed, range, setRange, change, isGone } = useHolding(initial);
  const dialogs = useHoldingDialogs(detail);
  const [focusKey, setFocusKey] = useState<string | null>(null);
  const { valueHistory, today } = detail;
  const points = useMemo(() => chartSeriesInRange(valueHistory, range, today), [valueHistory, range, today]);

  // The router looked for the row before, while the holding was still being read.
  useEffect(() => {
    if (fragment === CADENCE_ANCHOR) focusCadence();
  }, [fragment]);

  /** Leaves the page if its holding is gone: undoing the write that opened a holding removes it. */
  async function leaveIfGone() {
    if ((await isGone()) && isMounted.current) router.replace(config.routes.holdings);
  }

  return (
    <div className="flex flex-col gap-6">
      <HoldingHeader
        detail={detail}
        onRecord={dialogs.record}
        onSell={() => dialogs.show('sale')}
        onCadence={focusCadence}
      />
      {/* The last row takes up the slack, so that long facts open no holes in the left column. */}
      <div className={cx(HOLDING_PAGE_GRID, '@min-[56rem]/main:grid-rows-[auto_auto_1fr]')}>
        <HoldingValueHero {...{ detail, change, range, hasReadFailed }} />
        <div className="flex min-w-0 flex-col gap-6 @min-[56rem]/main:row-span-3">
          <FactsCard
            detail={detail}
            focusKey={focusKey}
            onFocusKeyChange={setFocusKey}
            onRecordValue={() => dialogs.record(valueAction(detail))}
            onUpdateQuantity={() => dialogs.record('adjust')}
            onLinkPrice={() => dialogs.show('link-price')}
            onUnlinkPrice={() => dialogs.show('unlink-price')}
            onChangeCurrency={() => dialogs.show('currency')}
            onChangeAccount={() => dialogs.show('account')}
            onChangeSecuredBy={() => dialogs.show('secured-by')}
            onChangeInside={() => dialogs.show('inside')}
          />
          <OwnershipCard ownership={detail.ownership} />
          <CollateralCard collateral={detail.collateral} />
          <CounterpartyCard counterparty={detail.counterparty} />
        </div>
        <HoldingValueChart
          points={points}
          range={range}
          onRangeChange={setRange}
          restating={detail.restating}
          hasLeft={!isLive(detail)}
        />
        <LedgerCard
          name={detail.name}
          activity={detail.recentActivity}
          unit={detail.unit}
          side={detail.type.side}
          onUndone={leaveIfGone}
        />
      </div>
      <HoldingDialogs detail={detail} isOutdated={isOutdated} dialogs={dialogs} />
    </div>
  );
}
