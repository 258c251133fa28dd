import type { ApiClient } from '@orvelle/app-core/api/api-routes.ts';
import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { readHolding } from '@orvelle/app-core/wealth/holdings/read-holdings.ts';
import { useDraft } from '../../../../hooks/use-draft.ts';
import { FormDialog } from '../../../ui/form-dialog.tsx';
import { SelectField } from '../../../ui/select-field.tsx';
import { TextField } from '../../../ui/text-field.tsx';
import { patchHolding } from '../../writes/holding-writes.ts';
import { useFiguresAsSent, useWealthWrite } from '../../writes/use-wealth-write.ts';
import type { RelationDialogProps } from './use-holding-dialogs.ts';
import { useOpeningRead } from './use-opening-read.ts';

const NEW_ACCOUNT = '__new__';

async function readAccountNames(api: ApiClient) {
  const { accounts } = await readAnswer(api.wealth.accounts.$get());
  return accounts.map(({ name }) => name);
}

/** A name that the service does not know opens an account. Listing the known ones keeps a typo from doing so. */
export function AccountDialog({ detail, ...state }: RelationDialogProps) {
  const t = useTranslations();
  const write = useWealthWrite(state);
  const current = useFiguresAsSent(write, detail.account?.name);
  const names = useOpeningRead(state.open, readAccountNames).data ?? (current ? [current] : []);
  const [{ choice, newName }, edit] = useDraft(state.open, () => ({
    choice: current ?? NEW_ACCOUNT,
    newName: '',
  }));
  const account = choice === NEW_ACCOUNT ? newName.trim() : choice;
  const words = (account: string) => t('wealth.toast.account_set', { account });
  const change = patchHolding(
    detail.id,
    { account },
    {
      success: () => words(account),
      stored: (api) =>
        readHolding(api, detail.id).then(({ account }) => (account ? words(account.name) : undefined)),
    },
  );

  return (
    <FormDialog
      {...state}
      title={t('wealth.holding.account_title')}
      description={t('wealth.holding.account_body')}
      cancelLabel={t('common.cancel')}
      submitLabel={t('wealth.holding.account_submit')}
      canSubmit={account !== '' && account !== current}
      isBusy={write.isBusy}
      onSubmit={() => write.run(change)}
    >
      <SelectField
        label={t('wealth.holding.account_row')}
        options={[
          { value: NEW_ACCOUNT, label: t('wealth.holding.account_new') },
          ...names.map((name) => ({ value: name, label: name })),
        ]}
        value={choice}
        onChange={(choice) => edit({ choice })}
      />
      {choice === NEW_ACCOUNT && (
        <TextField
          label={t('wealth.holding.account_name')}
          placeholder={t('wealth.holding.account_placeholder')}
          value={newName}
          onChange={(newName) => edit({ newName })}
        />
      )}
    </FormDialog>
  );
}
