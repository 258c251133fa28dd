import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatSharePercent } from '@orvelle/app-core/wealth/format.ts';
import { type DecimalString, dec } from '@orvelle/wealth/decimal.ts';
import { holdsWholeShare } from '@orvelle/wealth/share.ts';

/** What an amount on a part-owned holding stands for. Both are null where the reader owns all of it. */
export function useShareHints(sharePercent: DecimalString) {
  const t = useTranslations();
  const { locale } = useLocale();
  if (holdsWholeShare(sharePercent)) return { ownPart: null, whole: null };
  const share = formatSharePercent(sharePercent, locale);
  // Of what is not the reader's at all, the service takes every amount for the whole.
  const isPart = !dec(sharePercent).isZero();
  const whole = t('wealth.holding.amount_whole', { share, isPart: isPart ? 'yes' : 'no' });
  return { ownPart: isPart ? t('wealth.holding.amount_own_part', { share }) : whole, whole };
}

/** A field's hints, one below the other. */
export function hintLines(...hints: (string | null)[]) {
  const said = hints.filter((hint) => hint !== null);
  if (said.length === 0) return null;
  return said.map((hint) => (
    <span key={hint} className="block">
      {hint}
    </span>
  ));
}
