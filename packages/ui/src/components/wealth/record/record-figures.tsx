import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { quantityText } from '@orvelle/app-core/wealth/quantity-wording.ts';
import {
  recordActionLabelKey,
  recordAmountLabelKey,
} from '@orvelle/app-core/wealth/record/record-actions.ts';
import {
  type RecordDraft,
  type RecordedHolding,
  type RecordQuestions,
  switchAction,
} from '@orvelle/app-core/wealth/record/record-draft.ts';
import { overHeldKey } from '@orvelle/app-core/wealth/record/typed-quantity.ts';
import type { PositionUnit } from '@orvelle/wealth/vocab/record.ts';
import { useRef } from 'react';
import type { EditDraft } from '../../../hooks/use-draft.ts';
import { cx } from '../../../lib/cx.ts';
import { Button } from '../../ui/button.tsx';
import { FigureField } from '../../ui/text-field.tsx';
import { hintLines, useShareHints } from '../figures/share-hints.tsx';

interface RecordFiguresProps {
  holding: RecordedHolding;
  unit: PositionUnit;
  currency: string;
  questions: RecordQuestions;
  draft: RecordDraft;
  edit: EditDraft<RecordDraft>;
}

/** The figures that the chosen action asks for on this holding. */
export function RecordFigures(props: RecordFiguresProps) {
  const { holding, currency, questions, draft, edit } = props;
  const t = useTranslations();
  const { shape } = questions;
  const quantityRef = useRef<HTMLInputElement>(null);
  const isSale = draft.action === 'sell';
  const { received, ownPart, whole } = useShareHints(holding.sharePercent);
  const money = isSale || draft.action === 'income' ? received : whole;

  function startCounting() {
    edit(switchAction('adjust'));
    quantityRef.current?.focus();
  }

  function amountHint() {
    if (draft.action === 'write_off') return t('wealth.holding.write_off_hint');
    return shape.unitPrice !== 'absent' ? t('wealth.holding.price_hint') : null;
  }

  return (
    <>
      {shape.quantity !== 'absent' && (
        <FigureField
          label={t('wealth.holding.quantity_label')}
          value={draft.quantity}
          onChange={(quantity) => edit({ quantity })}
          ref={quantityRef}
        >
          <QuantityNotice {...props} />
          {questions.needsCount && (
            <div>
              <Button variant="outline" size="sm" onClick={startCounting}>
                {t(recordActionLabelKey('adjust'))}
              </Button>
            </div>
          )}
        </FigureField>
      )}
      {questions.asksRest && (
        <FigureField
          label={t(isSale ? 'wealth.holding.sold_rest' : 'wealth.holding.rest_after_label')}
          hint={hintLines(
            isSale ? ownPart : whole,
            t(isSale ? 'wealth.holding.sold_rest_hint' : 'wealth.holding.rest_after_hint'),
          )}
          unit={currency}
          value={draft.rest}
          onChange={(rest) => edit({ rest })}
        />
      )}
      {shape.unitPrice !== 'absent' && (
        <FigureField
          label={t('wealth.holding.unit_price_label')}
          hint={money}
          unit={currency}
          value={draft.unitPrice}
          onChange={(unitPrice) => edit({ unitPrice })}
        />
      )}
      {shape.amount !== 'absent' && (
        <FigureField
          label={t(recordAmountLabelKey(draft.action, holding))}
          hint={hintLines(money, amountHint())}
          unit={currency}
          value={draft.amount}
          onChange={(amount) => edit({ amount })}
        />
      )}
    </>
  );
}

/**
 * How the typed quantity compares with what is held. The line is there while empty too, so that a screen
 * reader notices what comes into it.
 */
function QuantityNotice({ holding: { heldQuantity }, unit, questions, draft }: RecordFiguresProps) {
  const t = useTranslations();
  const { locale } = useLocale();
  const { needsCount, isWholeSale, isOverHeld, leavesBooks } = questions;
  return (
    <p
      role="status"
      className={cx('text-pretty empty:-mt-2', leavesBooks ? 'text-muted-foreground' : 'text-warning')}
    >
      {needsCount && t('wealth.holding.count_unknown')}
      {isWholeSale && t('wealth.holding.sold_some_whole')}
      {isOverHeld &&
        heldQuantity &&
        t(overHeldKey(draft.action), { held: quantityText(t, unit, heldQuantity, locale) })}
      {leavesBooks && t('wealth.holding.leaves_books_whole')}
    </p>
  );
}
