import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { cadenceOptions } from '@orvelle/app-core/wealth/cadence-options.ts';
import { formatDated } from '@orvelle/app-core/wealth/format.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { Select, SelectContent, SelectTrigger, SelectValue } from '../../ui/select.tsx';
import { SelectOptions } from '../../ui/select-field.tsx';
import { useMoneyOptions } from '../use-money-options.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';
import { patchHolding } from '../writes/holding-writes.ts';
import { useWealthWrite } from '../writes/use-wealth-write.ts';

interface CadenceControlProps {
  holdingId: string;
  cadence: HoldingDetail['cadence'];
  superclass: string;
}

/** Shows what the service last served: a choice appears once the holding has been read again. */
export function CadenceControl({ holdingId, cadence, superclass }: CadenceControlProps) {
  const t = useTranslations();
  const { locale, dash } = useMoneyOptions();
  const write = useWealthWrite();
  const { options, selected } = cadenceOptions(cadence, superclass, t);
  if (useWorkspaceAccess().readOnly) return <span>{selected.label}</span>;

  function choose(value: string) {
    const option = options.find((candidate) => candidate.value === value);
    if (!option) return;
    const change = patchHolding(
      holdingId,
      { updateEveryDays: option.days },
      {
        freshKey: true,
        refusal: 'code',
        success(t, answer) {
          const dueOn = answer?.understood?.dueOn ?? answer?.dueOn;
          const when = formatDated(dueOn, 'DAY', { locale, unknownLabel: dash });
          return t('wealth.toast.cadence_set', { when });
        },
      },
    );
    void write.run(change);
  }

  return (
    // Locked rather than disabled while it saves: a disabled button would drop the keyboard's focus.
    <Select items={options} value={selected.value} readOnly={write.isBusy} onValueChange={choose}>
      <SelectTrigger
        size="sm"
        aria-label={t('wealth.holding.cadence_row')}
        aria-disabled={write.isBusy || undefined}
        className="h-auto min-h-8 py-1 font-normal aria-disabled:pointer-events-none aria-disabled:opacity-50"
      >
        <SelectValue className="whitespace-normal" />
      </SelectTrigger>
      <SelectContent align="end">
        <SelectOptions options={options} />
      </SelectContent>
    </Select>
  );
}
