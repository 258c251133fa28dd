import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatDated } from '@orvelle/app-core/wealth/format.ts';
import { type BankConnectionState, connectionState } from '@orvelle/wealth/banks/connection-state.ts';
import type { BankConnection } from '@orvelle/wealth/wire/banks.ts';
import { cx } from '../../../lib/cx.ts';
import { Badge } from '../../ui/badge.tsx';

const RING = 'rounded-full border-2 border-warning';
const TRIANGLE = 'bg-destructive [clip-path:polygon(50%_0,100%_100%,0_100%)]';

/** The shapes are those of a holding's freshness. */
const STATE_DOT: Record<BankConnectionState, string> = {
  ACTIVE: 'rounded-full bg-primary',
  IMPORTING: 'animate-pulse rounded-full bg-primary',
  PAUSED: RING,
  ENDING: RING,
  EXPIRED: TRIANGLE,
  ERROR: TRIANGLE,
  STALE: 'rounded-full bg-muted-foreground',
};

/** Null while the consent is unfinished: no state word would be true of that. */
export const shownState = (connection: BankConnection): BankConnectionState | null =>
  connection.status === 'PENDING' ? null : connectionState(connection);

export const dayText = (day: string, locale: string) => formatDated(day, 'DAY', { locale, unknownLabel: '' });

export function useBankStateLabels(connection: BankConnection): Record<BankConnectionState, string> {
  const t = useTranslations();
  const { locale } = useLocale();
  const { accessEndsOn, staleDays } = connection;
  return {
    ACTIVE: t('wealth.banks.up_to_date'),
    IMPORTING: t('wealth.banks.status_importing'),
    PAUSED: t('wealth.banks.paused'),
    ENDING: accessEndsOn
      ? t('wealth.banks.access_ends_on', { date: dayText(accessEndsOn, locale) })
      : t('wealth.banks.up_to_date'),
    EXPIRED: t('wealth.banks.status_ended'),
    ERROR: t('wealth.banks.status_ended'),
    STALE: t('wealth.banks.stale_days', { count: staleDays ?? 0 }),
  };
}

export function StateDot({ state }: { state: BankConnectionState }) {
  return <span aria-hidden className={cx('size-2 shrink-0', STATE_DOT[state])} />;
}

export function StatusChip({ state, label }: { state: BankConnectionState; label: string }) {
  return (
    <Badge variant="outline" className="figures text-foreground">
      <StateDot state={state} />
      {label}
    </Badge>
  );
}
