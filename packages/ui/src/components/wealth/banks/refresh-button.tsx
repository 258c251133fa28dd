import { refreshBilling } from '@orvelle/app-core/billing/billing-refresh.ts';
import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { clamp } from '@orvelle/utils/helpers/clamp.ts';
import { refreshCoolingDown, refreshRetryAt } from '@orvelle/wealth/banks/refusals.ts';
import type { BankConnection } from '@orvelle/wealth/wire/banks.ts';
import { RefreshCw } from 'lucide-react';
import { useEffect, useReducer, useState } from 'react';
import { Button } from '../../ui/button.tsx';
import { useWealthWrite } from '../writes/use-wealth-write.ts';
import { refreshBank } from './bank-writes.ts';

const MAX_COOLDOWN_WAIT_MS = 3_600_000;
const COOLDOWN_MARGIN_MS = 500;

const shortTime = (instant: string, locale: string) =>
  new Intl.DateTimeFormat(locale, { timeStyle: 'short' }).format(new Date(instant));

/** The moment while it lies ahead, and null from then on. */
function useMomentAhead(moment: string | null): string | null {
  const [wakeUps, wake] = useReducer((count) => count + 1, 0);
  const ahead = refreshCoolingDown(moment, Date.now()) ? moment : null;
  useEffect(() => {
    if (ahead === null) return;
    const waitMs = clamp(Date.parse(ahead) - Date.now(), 0, MAX_COOLDOWN_WAIT_MS);
    const timer = setTimeout(wake, waitMs + COOLDOWN_MARGIN_MS);
    return () => clearTimeout(timer);
  }, [ahead, wakeUps]);
  return ahead;
}

export function RefreshButton({ connection }: { connection: BankConnection }) {
  const t = useTranslations();
  const { locale } = useLocale();
  const write = useWealthWrite();
  const [retryAt, setRetryAt] = useState<string | null>(null);
  const allowedAt = useMomentAhead(retryAt ?? connection.canRefreshAt ?? null);

  async function refresh() {
    const outcome = await write.run(refreshBank(connection.id), () => {
      setRetryAt(null);
      // The refresh may have paid for an account's next month.
      refreshBilling();
    });
    if (outcome.status === 'refused') setRetryAt(refreshRetryAt(outcome.reason) ?? retryAt);
  }

  return (
    <Button
      variant="outline"
      size="sm"
      className="figures"
      loading={write.isBusy}
      disabled={allowedAt !== null}
      focusableWhenDisabled
      onClick={refresh}
    >
      {!allowedAt && !write.isBusy && <RefreshCw aria-hidden />}
      {allowedAt
        ? t('wealth.banks.refresh_again_at', { time: shortTime(allowedAt, locale) })
        : t('wealth.banks.refresh_now')}
    </Button>
  );
}
