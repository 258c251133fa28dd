import { formatListMoney } from '@orvelle/app-core/wealth/holdings/list-money.ts';
import { awaitsRate } from '@orvelle/app-core/wealth/holdings/list-row.ts';
import type { DecimalString } from '@orvelle/wealth/decimal.ts';
import { holdsWholeShare } from '@orvelle/wealth/share.ts';
import { AwaitingRateNote } from '../figures/awaiting-rate-note.tsx';
import { fittedSize } from '../figures/fitted-size.ts';
import { DeferredInlineEditor } from '../inline-edit/inline-editor.tsx';
import { YourShareChip } from '../inline-edit/your-share.tsx';
import { useMoneyOptions } from '../use-money-options.ts';
import type { HoldingRowProps } from './row-props.ts';
import { UncountedNote } from './uncounted-note.tsx';

/** What the whole holding is worth, and under it whatever qualifies that figure. */
export function RowValue({ row, settings }: HoldingRowProps) {
  const format = useMoneyOptions();
  const { base, baseCurrency, native, nativeCurrency, currency } = row.value;
  const nativeText = () => formatListMoney(native, nativeCurrency ?? currency, format);
  const sized = (amount: string) => ({ fontSize: fittedSize(amount, 'var(--value-room)', '0.75rem') });
  const figure = base == null ? nativeText() : formatListMoney(base, settings.baseCurrency, format);

  return (
    <>
      <p className="font-medium wrap-anywhere" style={sized(figure)}>
        {row.livePriced || row.status === 'ARCHIVED' ? (
          figure
        ) : (
          // The reader types in the holding's own currency, whichever is shown.
          <DeferredInlineEditor
            holdingId={row.id}
            holdingName={row.name}
            field="value"
            display={figure}
            initial={native ?? ''}
            suffix={currency}
            sharePercent={row.yourSharePercent}
          />
        )}
      </p>
      {awaitsRate(row) && <AwaitingRateNote compact currencies={[currency]} />}
      {base != null && currency !== baseCurrency && (
        <p className="wrap-anywhere text-muted-foreground" style={sized(nativeText())}>
          {nativeText()}
        </p>
      )}
      {row.yourShareApplies && <YourShareChipRow sharePercent={row.yourSharePercent} />}
      {!row.contributes && <UncountedNote rows={[row]} />}
    </>
  );
}

function YourShareChipRow({ sharePercent }: { sharePercent: DecimalString }) {
  if (holdsWholeShare(sharePercent)) return null;
  return (
    <p className="text-xs/5 @min-[50rem]/holdings:text-sm">
      <YourShareChip sharePercent={sharePercent} />
    </p>
  );
}
