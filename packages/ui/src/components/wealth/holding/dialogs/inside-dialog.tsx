import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatMoney } from '@orvelle/app-core/wealth/format.ts';
import { insideTotal, visibleCandidates } from '@orvelle/app-core/wealth/holding/relation-candidates.ts';
import type { DecimalString } from '@orvelle/wealth/decimal.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { useDraft } from '../../../../hooks/use-draft.ts';
import { FieldDescription } from '../../../ui/field.tsx';
import { FormDialog } from '../../../ui/form-dialog.tsx';
import { SaveError } from '../../../ui/save-error.tsx';
import { TextField } from '../../../ui/text-field.tsx';
import { useMoneyOptions } from '../../use-money-options.ts';
import { idsOf, TickList, useTicks } from './tick-list.tsx';
import type { RelationDialogProps } from './use-holding-dialogs.ts';
import { useInsideCandidates } from './use-inside-candidates.ts';
import { useWrapperSave } from './use-wrapper-save.ts';

const FIRST_PAGE_EMPTY_KEY = 'wealth.holding.inside_empty_page';

export function InsideDialog(props: RelationDialogProps) {
  const { detail, open, onOpenChange } = props;
  const t = useTranslations();
  const [{ text }, edit] = useDraft(open, () => ({ text: '' }));
  const [ticks, onTick] = useTicks(open, idsOf(detail.children));
  const { candidates, ...reads } = useInsideCandidates(detail, open, text);
  const { save, isSaving, error } = useWrapperSave(props);
  const rows = visibleCandidates(candidates, ticks, text);
  const query = text.trim();
  const emptyKey = emptyKeyOf(query, reads);
  const saysFirstPageIsEmpty = rows.length === 0 && emptyKey === FIRST_PAGE_EMPTY_KEY;

  return (
    <FormDialog
      open={open}
      onOpenChange={onOpenChange}
      title={t('wealth.holding.inside_title', { name: detail.name })}
      description={t('wealth.holding.inside_body')}
      cancelLabel={t('common.cancel')}
      submitLabel={t('wealth.holding.inside_submit')}
      canSubmit
      isBusy={isSaving}
      onSubmit={() => save(ticks)}
    >
      <TextField
        label={t('wealth.holding.inside_search')}
        placeholder={t('wealth.holding.inside_search_placeholder')}
        value={text}
        onChange={(text) => edit({ text })}
        // Enter after a name means "find it", not "save".
        onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
      >
        <TickList rows={rows} ticks={ticks} onTick={onTick} emptyText={t(emptyKey, { query })} />
        {reads.hasMore && !saysFirstPageIsEmpty && (
          <FieldDescription>
            {t(reads.hasSearched ? 'wealth.holding.inside_more_matches' : 'wealth.holding.inside_more')}
          </FieldDescription>
        )}
        {ticks.length > 0 && <ValueNote wrapper={detail} total={insideTotal(candidates, ticks)} />}
        <FieldDescription>{t('wealth.holding.inside_hint')}</FieldDescription>
        <SaveError message={error} />
      </TextField>
    </FormDialog>
  );
}

function emptyKeyOf(query: string, reads: { isReading: boolean; hasFailed: boolean; hasMore: boolean }) {
  if (query !== '') return 'wealth.holding.inside_no_match';
  if (reads.isReading) return 'wealth.holding.inside_reading';
  if (reads.hasFailed) return 'wealth.holdings.load_failed';
  return reads.hasMore ? FIRST_PAGE_EMPTY_KEY : 'wealth.holding.inside_empty';
}

function ValueNote({
  wrapper: { name, value, ownValueSuperseded },
  total,
}: {
  wrapper: HoldingDetail;
  total: DecimalString | null;
}) {
  const t = useTranslations();
  const options = useMoneyOptions();
  const money = (amount: DecimalString) => formatMoney(amount, value.baseCurrency, options);
  // Once something is inside the wrapper, the service gives the value of the contents, and the wrapper's own
  // is not known here.
  const own = ownValueSuperseded ? null : value.base;
  return (
    <p className="figures text-pretty wrap-break-word text-warning">
      {own == null
        ? t('wealth.holding.inside_value_plain', { name })
        : t('wealth.holding.inside_value_note', { name, own: money(own) })}
      {value.base != null &&
        total !== null &&
        ` ${t('wealth.holding.inside_value_now', { inside: money(total) })}`}
    </p>
  );
}
