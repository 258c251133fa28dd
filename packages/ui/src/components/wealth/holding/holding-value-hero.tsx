import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { type ChangeFigure, formatMoney, formatRelative } from '@orvelle/app-core/wealth/format.ts';
import { feedPriceLine } from '@orvelle/app-core/wealth/instruments.ts';
import { absentReasonKey, changeRangeLabelKey } from '@orvelle/app-core/wealth/presentation.ts';
import type { GrowthRange } from '@orvelle/wealth/ranges.ts';
import { holdsWholeShare } from '@orvelle/wealth/share.ts';
import type { HoldingDetail, HoldingValue } from '@orvelle/wealth/wire/holdings.ts';
import type { ReactNode } from 'react';
import { AwaitingRateNote } from '../figures/awaiting-rate-note.tsx';
import { ChangeChip } from '../figures/change-chip.tsx';
import { HeroFigure } from '../figures/hero-figure.tsx';
import { EvidenceWord } from '../freshness/evidence-word.tsx';
import { FreshnessDot } from '../freshness/freshness-dot.tsx';
import { YourShareField } from '../inline-edit/your-share.tsx';
import { useMoneyOptions } from '../use-money-options.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';
import { confirmHolding } from '../writes/holding-writes.ts';
import { useWealthWrite } from '../writes/use-wealth-write.ts';
import { HoldingFacts } from './holding-facts.tsx';

interface HoldingValueHeroProps {
  detail: HoldingDetail;
  change: ChangeFigure | null;
  range: GrowthRange;
  /**
   * Whether the last read of the holding has failed. "Still correct" is not offered then: it would confirm
   * the figure on record, which may not be the one shown.
   */
  hasReadFailed?: boolean;
}

export function HoldingValueHero({ detail, change, range, hasReadFailed }: HoldingValueHeroProps) {
  const t = useTranslations();
  const options = useMoneyOptions();
  const { value, notOnStatement, yourSharePercent } = detail;
  const hasValue = value.native != null;

  return (
    <div data-slot="holding-hero" className="flex min-w-0 flex-col gap-4">
      {hasValue ? (
        <ValueFigure value={value}>
          <ChangeChip change={change} rangeLabel={t(changeRangeLabelKey(range))} />
        </ValueFigure>
      ) : (
        <NeedsValue wasEmptied={detail.ownValueSuperseded} />
      )}
      {detail.yourShareApplies && !holdsWholeShare(yourSharePercent) && (
        <YourShareField holdingId={detail.id} sharePercent={yourSharePercent} />
      )}
      <HoldingFacts detail={detail} />
      {notOnStatement && (
        <p className="wrap-break-word text-warning">
          {t(absentReasonKey(notOnStatement.account), {
            account: notOnStatement.account ?? '',
            date: formatRelative(notOnStatement.since, detail.today, options),
          })}
        </p>
      )}
      {hasValue && <ValueStanding detail={detail} hasReadFailed={hasReadFailed} />}
    </div>
  );
}

function ValueFigure({ value, children }: { value: HoldingValue; children: ReactNode }) {
  const options = useMoneyOptions();
  const { base, baseCurrency, currency } = value;
  const native = formatMoney(value.native, value.nativeCurrency ?? currency, options);
  return (
    <div>
      <div className="flex flex-wrap items-end gap-x-3">
        <HeroFigure>{base == null ? native : formatMoney(base, baseCurrency, options)}</HeroFigure>
        <div className="flex pt-1 pb-2.5 empty:hidden">{children}</div>
      </div>
      {base == null && <AwaitingRateNote currencies={[currency]} compact className="mt-1" />}
      {base != null && currency !== baseCurrency && (
        <p className="figures wrap-anywhere text-muted-foreground">{native}</p>
      )}
    </div>
  );
}

function NeedsValue({ wasEmptied }: { wasEmptied: boolean }) {
  const t = useTranslations();
  return (
    <div>
      <HeroFigure>{t('wealth.holding.value_needed')}</HeroFigure>
      <p className="mt-1 text-muted-foreground">
        {t(wasEmptied ? 'wealth.holding.value_needed_emptied' : 'wealth.holding.value_needed_never')}
      </p>
    </div>
  );
}

/** How old the figure is, and what backs it. */
function ValueStanding({ detail, hasReadFailed }: Omit<HoldingValueHeroProps, 'change' | 'range'>) {
  const { readOnly } = useWorkspaceAccess();
  const write = useWealthWrite();
  const { livePriced, unpriced } = detail;
  const { freshness, lastConfirmedOn, lastPricedOn, evidence } = detail.freshness;
  const isSaidByPriceLine = evidence === 'MARKET' && livePriced;
  const confirmStillCorrect = () => void write.run(confirmHolding(detail));

  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <FreshnessDot
        form="page"
        freshness={freshness}
        lastConfirmedOn={lastConfirmedOn}
        today={detail.today}
        priceLine={feedPriceLine({ livePriced, unpriced, lastPricedOn })}
        onConfirm={readOnly || hasReadFailed ? undefined : confirmStillCorrect}
      />
      {evidence && !isSaidByPriceLine && <EvidenceWord evidence={evidence} />}
    </div>
  );
}
