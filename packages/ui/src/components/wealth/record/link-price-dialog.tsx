import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { identifierFor } from '@orvelle/app-core/wealth/instruments.ts';
import { useDraft } from '../../../hooks/use-draft.ts';
import { FieldDescription } from '../../ui/field.tsx';
import { FormDialog, type OpenState } from '../../ui/form-dialog.tsx';
import { TextField } from '../../ui/text-field.tsx';
import { patchHolding } from '../writes/holding-writes.ts';
import { useWealthWrite } from '../writes/use-wealth-write.ts';

interface LinkPriceDialogProps extends OpenState {
  holdingId: string;
}

/** The service looks for a match after it has answered, so this only announces the search. */
export function LinkPriceDialog({ holdingId, open, onOpenChange }: LinkPriceDialogProps) {
  const t = useTranslations();
  const write = useWealthWrite({ open, onOpenChange });
  const [{ identifier }, edit] = useDraft(open, () => ({ identifier: '' }));

  function link() {
    const change = { attributes: identifierFor(identifier) };
    const success = () => t('wealth.toast.price_requested');
    write.run(patchHolding(holdingId, change, { success }));
  }

  return (
    <FormDialog
      open={open}
      onOpenChange={onOpenChange}
      title={t('wealth.holding.link_price')}
      description={t('wealth.holding.link_price_body')}
      cancelLabel={t('common.cancel')}
      submitLabel={t('wealth.holding.link_price_submit')}
      canSubmit={identifier.trim() !== ''}
      isBusy={write.isBusy}
      onSubmit={link}
    >
      <TextField
        label={t('wealth.manual.ticker_label')}
        placeholder={t('wealth.manual.ticker_placeholder')}
        hint={t('wealth.holding.link_price_hint')}
        spellCheck={false}
        value={identifier}
        onChange={(identifier) => edit({ identifier })}
      >
        <FieldDescription>{t('wealth.holding.link_price_isin_hint')}</FieldDescription>
      </TextField>
    </FormDialog>
  );
}
