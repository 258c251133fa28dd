import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatRatePercent } from '@orvelle/app-core/wealth/format.ts';
import type { ExpectedReturn } from '@orvelle/wealth/wire/holdings.ts';
import { useDraft } from '../../../hooks/use-draft.ts';
import { Button } from '../../ui/button.tsx';
import { ChoiceField } from '../../ui/choice-field.tsx';
import { FormDialog } from '../../ui/form-dialog.tsx';
import { SaveError } from '../../ui/save-error.tsx';
import { FigureField } from '../../ui/text-field.tsx';
import { useShareHints } from '../figures/share-hints.tsx';
import { RATE_PERIODS, type RateDialogProps, type RatePeriod, useRateWrites } from './use-rate-writes.ts';

const RATE_MODES = ['percent', 'amount'] as const;

interface RateDraft {
  mode: (typeof RATE_MODES)[number];
  percent: string;
  amount: string;
  period: RatePeriod;
}

const blankDraft = (): RateDraft => ({ mode: 'percent', percent: '', amount: '', period: 'year' });

/** What a holding earns or a debt costs. The service reads the figure, and turns an amount into a rate. */
export function RateDialog(props: RateDialogProps) {
  const { target, open, onOpenChange } = props;
  const { name, debt, currency, current, yourSharePercent } = target;
  const t = useTranslations();
  const { save, remove, error, isBusy } = useRateWrites(props);
  const [draft, edit] = useDraft(open, blankDraft);
  const { received } = useShareHints(yourSharePercent);

  const offersAmount = !debt && target.valueNative != null;
  const byAmount = offersAmount && draft.mode === 'amount';
  const typed = (byAmount ? draft.amount : draft.percent).trim();

  return (
    <FormDialog
      open={open}
      onOpenChange={onOpenChange}
      title={t(debt ? 'wealth.rate.cost_title' : 'wealth.rate.earnings_title', { name })}
      description={t(debt ? 'wealth.rate.cost_body' : 'wealth.rate.earnings_body')}
      cancelLabel={t('common.cancel')}
      submitLabel={t('wealth.rate.submit')}
      canSubmit={typed !== ''}
      isBusy={isBusy}
      refusal={error}
      onSubmit={() =>
        save(byAmount ? { paysAmount: typed, paysEvery: draft.period } : { expectedAnnualReturn: typed })
      }
      otherAction={
        current && (
          <Button
            variant="ghost"
            className="text-destructive hover:text-destructive sm:mr-auto sm:-ml-3.5"
            disabled={isBusy}
            focusableWhenDisabled
            onClick={remove}
          >
            {t('wealth.rate.remove')}
          </Button>
        )
      }
    >
      {current && <CurrentRate {...current} />}
      {offersAmount && (
        <ChoiceField
          label={t('wealth.rate.mode_label')}
          values={RATE_MODES}
          labelOf={(mode) => t(`wealth.rate.mode_${mode}`)}
          value={draft.mode}
          onChange={(mode) => edit({ mode })}
          disabled={isBusy}
        />
      )}
      {byAmount ? (
        <>
          <FigureField
            label={t('wealth.rate.amount_label', { currency })}
            placeholder={t('wealth.rate.amount_placeholder')}
            hint={received}
            value={draft.amount}
            onChange={(amount) => edit({ amount })}
          />
          <ChoiceField
            label={t('wealth.rate.every_label')}
            values={RATE_PERIODS}
            labelOf={(period) => t(`wealth.rate.every_${period}`)}
            hint={t('wealth.rate.amount_hint')}
            value={draft.period}
            onChange={(period) => edit({ period })}
            disabled={isBusy}
          />
        </>
      ) : (
        <FigureField
          label={t(debt ? 'wealth.rate.interest_label' : 'wealth.rate.percent_label')}
          placeholder={t('wealth.rate.percent_placeholder')}
          unit="%"
          value={draft.percent}
          onChange={(percent) => edit({ percent })}
        />
      )}
      <SaveError message={error} />
    </FormDialog>
  );
}

function CurrentRate({ percent, source }: ExpectedReturn) {
  const t = useTranslations();
  return (
    <p className="figures">
      {t('wealth.rate.current', {
        rate: formatRatePercent(percent, useLocale().locale),
        source: t(source === 'STATED' ? 'wealth.holding.rate_stated' : 'wealth.holding.rate_estimated'),
      })}
    </p>
  );
}
