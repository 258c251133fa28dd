import { formatRatePercent, storedRateOf } from '@orvelle/app-core/wealth/format.ts';
import { type RateTarget, removesRate } from '@orvelle/app-core/wealth/record/rate-target.ts';
import type { DecimalString } from '@orvelle/wealth/decimal.ts';
import { toast } from 'sonner';
import type { OpenState } from '../../ui/form-dialog.tsx';
import { useWealthApi } from '../api.ts';
import { useLocale, useTranslations } from '../i18n.ts';
import { patchHolding } from '../writes/holding-writes.ts';
import { type Landed, useWealthWrite } from '../writes/use-wealth-write.ts';

export const RATE_PERIODS = ['month', 'year'] as const;
export type RatePeriod = (typeof RATE_PERIODS)[number];

type RateChange = { expectedAnnualReturn: string } | { paysAmount: string; paysEvery: RatePeriod };

export interface RateDialogProps extends OpenState {
  target: RateTarget;
  onSaved: () => unknown;
}

export function useRateWrites({ target, open, onOpenChange, onSaved }: RateDialogProps) {
  const t = useTranslations();
  const locale = useLocale();
  const api = useWealthApi();
  const write = useWealthWrite({ open, inlineError: true });
  const { holdingId, name, debt } = target;

  async function readStoredRate(): Promise<DecimalString | null> {
    try {
      const response = await api.wealth.holdings[':id'].$get({ param: { id: holdingId } });
      return response.ok ? ((await response.json()).facts.expectedReturn?.percent ?? null) : null;
    } catch {
      // The rate is saved either way; only the toast goes without its figure.
      return null;
    }
  }

  /** Names the stored rate, not the typed one, so that a decimal mark read otherwise is noticed. */
  async function savedWords(change: RateChange, answer: unknown) {
    if ('expectedAnnualReturn' in change && removesRate(change.expectedAnnualReturn, target))
      return t('wealth.rate.removed', { name });
    const stored = storedRateOf(answer) ?? (await readStoredRate());
    if (stored === null) return t(debt ? 'wealth.rate.saved_cost' : 'wealth.rate.saved_earnings', { name });
    const rate = formatRatePercent(stored, locale);
    return t(debt ? 'wealth.rate.saved_cost_rate' : 'wealth.rate.saved_earnings_rate', { rate });
  }

  function finish({ wasDismissed }: Landed<unknown>) {
    if (!wasDismissed) onOpenChange(false);
    return onSaved();
  }

  const save = (change: RateChange) =>
    write.run(patchHolding(holdingId, change), async (landed) => {
      toast.success(await savedWords(change, landed.answer));
      await finish(landed);
    });

  function remove() {
    // With the key of a save that came before it, the service could take it for that save.
    const manner = { kind: 'remove', freshKey: true, success: () => t('wealth.rate.removed', { name }) };
    write.run(patchHolding(holdingId, { expectedAnnualReturn: null }, manner), finish);
  }

  return { save, remove, error: write.error, isBusy: write.isBusy };
}
