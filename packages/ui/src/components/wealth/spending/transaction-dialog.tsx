import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { accountLabel } from '@orvelle/app-core/wealth/spending/account-filter.ts';
import { paymentName } from '@orvelle/wealth/payment-name.ts';
import {
  MAX_NOTE_LENGTH,
  type SpendingAccount,
  type SpendingTransaction,
} from '@orvelle/wealth/wire/spending.ts';
import { type SyntheticEvent, useEffect, useEffectEvent, useId } from 'react';
import { useDraft } from '../../../hooks/use-draft.ts';
import { useLastValue } from '../../../hooks/use-last-value.ts';
import { cx } from '../../../lib/cx.ts';
import { Button } from '../../ui/button.tsx';
import { Dialog, DialogContent, DialogFooter, DialogHeader, DialogTitle } from '../../ui/dialog.tsx';
import { Field, FieldLabel } from '../../ui/field.tsx';
import { Textarea } from '../../ui/textarea.tsx';
import { useWealthRead } from '../reads/use-wealth-read.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';
import { useWealthWrite } from '../writes/use-wealth-write.ts';
import type { WealthWrite } from '../writes/wealth-write.ts';
import { useTransactionTexts } from './transaction-row.tsx';

const noteKind = (id: string) => `note:${id}`;

const saveNote = (id: string, note: string | null): WealthWrite<SpendingTransaction> => ({
  send: (api) => api.wealth.spending.transactions[':id'].$patch({ param: { id }, json: { note } }),
  entry: note,
  kind: noteKind(id),
  freshKey: true,
  isRepeatable: true,
  fallbackKey: 'wealth.spending.edit.failed',
  success: (t) => t('wealth.spending.edit.saved'),
});

/**
 * The transaction as it stands on record. The list follows no other device, and a note that was written there
 * would be replaced unseen. `onNews` gets a transaction whose note has changed since it was listed.
 */
function useOnRecord(listed: SpendingTransaction | null, onNews: (transaction: SpendingTransaction) => void) {
  const { data } = useWealthRead({
    name: 'transaction',
    // With the note among them, no answer from before that note was listed comes back.
    args: [listed?.id, listed?.note],
    read:
      listed &&
      (async (api, options) => {
        const { id, bookingDate: day, account } = listed;
        const query = { from: day, to: day, accounts: account.id };
        const { rows } = await readAnswer(api.wealth.spending.transactions.$get({ query }, options));
        return rows.find((row) => row.id === id) ?? null;
      }),
  });
  const tell = useEffectEvent(() => void (data && data.note !== listed?.note && onNews(data)));
  useEffect(() => tell(), [data]);
  return listed && (data ?? listed);
}

interface TransactionDialogProps {
  transaction: SpendingTransaction | null;
  accounts: readonly SpendingAccount[];
  onClose(): void;
  onSaved(transaction: SpendingTransaction): void;
  /** Called when a save got no answer, so that the note on record may be the old or the new one. */
  onDoubt(): void;
}

/** One transaction as the bank booked it. The note is all that can be changed. */
export function TransactionDialog(props: TransactionDialogProps) {
  const { transaction, accounts, onClose, onSaved, onDoubt } = props;
  const t = useTranslations();
  const fieldId = useId();
  const { readOnly } = useWorkspaceAccess();
  const open = transaction !== null;
  const row = useLastValue(useOnRecord(transaction, onSaved));
  const onOpenChange = (isOpen: boolean) => void (isOpen || onClose());
  const write = useWealthWrite({ open, onOpenChange, concurrent: true });
  // Null until the reader types: the field then shows the note on record.
  const [{ typed }, edit] = useDraft(open, (): { typed: string | null } => ({ typed: null }));
  if (!row) return null;

  const text = typed ?? row.note ?? '';
  const note = text.trim() || null;
  const isChanged = note !== (row.note ?? null);
  const isSaving = write.busyKinds.includes(noteKind(row.id));

  const save = async (event: SyntheticEvent) => {
    event.preventDefault();
    const { status } = await write.run(saveNote(row.id, note), ({ answer }) =>
      onSaved(answer ?? { ...row, note }),
    );
    if (status === 'failed') onDoubt();
  };

  return (
    <Dialog open={open} onOpenChange={onOpenChange} disablePointerDismissal={isChanged}>
      <DialogContent data-testid="spending-transaction-dialog">
        <Booking {...{ row, accounts }} />
        <form onSubmit={save} className="flex flex-col gap-6">
          {!readOnly && (
            <Field>
              <FieldLabel htmlFor={fieldId}>{t('wealth.spending.edit.note')}</FieldLabel>
              <Textarea
                id={fieldId}
                rows={2}
                maxLength={MAX_NOTE_LENGTH}
                placeholder={t('wealth.spending.edit.note_placeholder')}
                className="max-h-40"
                value={text}
                onChange={(event) => edit({ typed: event.target.value })}
              />
            </Field>
          )}
          {readOnly && row.note && (
            <div className="flex flex-col gap-1">
              <h3 className="font-medium">{t('wealth.spending.edit.note')}</h3>
              <p dir="auto" className="wrap-anywhere whitespace-pre-line">
                {row.note}
              </p>
            </div>
          )}
          <DialogFooter>
            <Button variant="ghost" onClick={onClose}>
              {t('wealth.spending.edit.cancel')}
            </Button>
            {!readOnly && (
              <Button type="submit" loading={isSaving} disabled={!isChanged}>
                {t('wealth.spending.edit.save')}
              </Button>
            )}
          </DialogFooter>
        </form>
      </DialogContent>
    </Dialog>
  );
}

function Booking({ row, accounts }: Pick<TransactionDialogProps, 'accounts'> & { row: SpendingTransaction }) {
  const t = useTranslations();
  const { day, amount, ink, inBase } = useTransactionTexts(row);
  const facts = [
    [t('wealth.spending.edit.date'), day],
    [t('wealth.spending.edit.account'), accountLabel(row.account, accounts)],
    [t('wealth.spending.edit.description'), row.description],
  ].filter(([, value]) => value);
  return (
    <>
      <DialogHeader className="figures text-muted-foreground">
        <DialogTitle className="truncate text-foreground">{paymentName(row)}</DialogTitle>
        <p className="flex flex-wrap items-baseline gap-x-3">
          <span className={cx('text-xl font-semibold tracking-[-0.015em]', ink)}>{amount}</span>
          {inBase && t('wealth.spending.edit.in_base', inBase)}
        </p>
        {row.ownMove && (
          <p data-testid="spending-transaction-own-move">{t('wealth.spending.edit.own_move')}</p>
        )}
      </DialogHeader>
      <dl className="figures divide-y border-y">
        {facts.map(([label, value]) => (
          <div key={label} className="flex justify-between gap-6 py-3">
            <dt className="shrink-0 text-muted-foreground">{label}</dt>
            <dd className="min-w-0 text-right wrap-anywhere">{value}</dd>
          </div>
        ))}
      </dl>
    </>
  );
}
