import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { MONEY_UNIT, quantityText } from '@orvelle/app-core/wealth/quantity-wording.ts';
import { offeredInPlaceOf, recordActionLabelKey } from '@orvelle/app-core/wealth/record/record-actions.ts';
import {
  blankRecordDraft,
  canRecord,
  eventOf,
  type RecordedHolding,
  recordQuestions,
  switchAction,
} from '@orvelle/app-core/wealth/record/record-draft.ts';
import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import type { DecimalString } from '@orvelle/wealth/decimal.ts';
import type { RecordAction } from '@orvelle/wealth/vocab/holding-writes.ts';
import type { PositionUnit, Side } from '@orvelle/wealth/vocab/record.ts';
import type { HoldingEventAnswer } from '@orvelle/wealth/wire/holding-writes.ts';
import { toast } from 'sonner';
import { useDraft } from '../../../hooks/use-draft.ts';
import { FieldDescription } from '../../ui/field.tsx';
import { FormDialog, type OpenState } from '../../ui/form-dialog.tsx';
import { TextField } from '../../ui/text-field.tsx';
import { useFiguresAsSent, useWealthWrite } from '../writes/use-wealth-write.ts';
import { ActionSelect } from './action-select.tsx';
import { BasisQuestion } from './basis-question.tsx';
import { FlowsQuestion } from './flows-question.tsx';
import { RecordFigures } from './record-figures.tsx';

export interface RecordValueDialogProps extends OpenState {
  holdingId: string;
  /** The holding's currency. The service refuses figures in any other, so there is no choice. */
  currency: string;
  side?: Side;
  unit?: PositionUnit;
  livePriced?: boolean;
  handValued?: boolean;
  heldQuantity?: DecimalString | null;
  lastValuedOn?: string | null;
  sharePercent?: DecimalString;
  /** Whether the figures above are known to be outdated, and are being read again. */
  isOutdated?: boolean;
  /** The action that the dialog opens on. */
  action?: RecordAction;
}

function headingKeys(action: RecordAction): [title: MessageKey, description: MessageKey] {
  if (action === 'valuation') return ['wealth.holding.record', 'wealth.holding.record_body'];
  if (action === 'income') return ['wealth.holding.record_income', 'wealth.holding.record_income_body'];
  return [recordActionLabelKey(action), 'wealth.holding.record_other_body'];
}

/** Records any ledger action on one holding, asking only what that action needs there. */
export function RecordValueDialog({
  holdingId,
  currency,
  side = 'ASSET',
  unit = MONEY_UNIT,
  livePriced = false,
  handValued = false,
  heldQuantity = null,
  lastValuedOn = null,
  sharePercent = '100',
  isOutdated,
  action = 'valuation',
  open,
  onOpenChange,
}: RecordValueDialogProps) {
  const t = useTranslations();
  const { locale } = useLocale();
  const write = useWealthWrite({ open, onOpenChange });
  const [draft, edit] = useDraft(open, () => blankRecordDraft(offeredInPlaceOf(action, livePriced)));
  const balance = unit === MONEY_UNIT;
  const served = { side, balance, livePriced, handValued, heldQuantity, lastValuedOn, sharePercent };
  const holding = useFiguresAsSent<RecordedHolding>(write, served, isOutdated);
  const questions = recordQuestions(draft, holding);
  const [titleKey, descriptionKey] = headingKeys(draft.action);

  function record() {
    const event = eventOf(draft, questions);
    if (event.flows?.length === 0)
      return toast.error(t('wealth.holding.flows_needed'), { id: 'flows_needed' });
    function spoken(answer: HoldingEventAnswer | null) {
      const { amount, quantity } = answer?.understood ?? {};
      if (amount) return amount.understood;
      // An action without an amount must not end in an empty toast.
      return quantity
        ? quantityText(t, unit, quantity, locale)
        : (event.amount ?? event.quantity ?? t(titleKey));
    }
    return write.run({
      entry: event,
      kind: `record:${holdingId}`,
      holding: () => holdingId,
      send: (api, idempotencyKey) =>
        api.wealth.holdings[':id'].events.$post({
          param: { id: holdingId },
          json: { idempotencyKey, ...event },
        }),
      success: (t, answer) => t('wealth.toast.recorded', { summary: spoken(answer) }),
      date: (answer) => answer?.understood.date?.understood,
      stored: async (_, answer) => answer?.understood.amount?.understood,
    });
  }

  return (
    <FormDialog
      open={open}
      onOpenChange={onOpenChange}
      title={t(titleKey)}
      description={t(descriptionKey)}
      cancelLabel={t('common.cancel')}
      submitLabel={t('wealth.holding.record_submit')}
      canSubmit={canRecord(draft, questions)}
      isBusy={write.isBusy}
      refusal={write.error}
      onSubmit={record}
    >
      {livePriced && <FieldDescription>{t('wealth.holding.priced_by_feed')}</FieldDescription>}
      <ActionSelect holding={holding} action={draft.action} onChange={(next) => edit(switchAction(next))} />
      <RecordFigures {...{ holding, unit, currency, questions, draft, edit }} />
      {questions.shape.basis && <BasisQuestion basis={draft.basis} onChange={(basis) => edit({ basis })} />}
      <TextField
        awaited={write.awaited}
        label={t('wealth.holding.date_label')}
        placeholder={t('wealth.holding.date_placeholder')}
        value={draft.date}
        // An answer holds only for the time that was asked about, and that follows the date.
        onChange={(date) => edit({ date, flowsAnswer: null })}
      />
      {questions.asksFlows && <FlowsQuestion answer={questions.flowsAnswer} {...{ holding, draft, edit }} />}
      <TextField
        label={t('wealth.holding.note_label')}
        value={draft.note}
        onChange={(note) => edit({ note })}
      />
    </FormDialog>
  );
}
