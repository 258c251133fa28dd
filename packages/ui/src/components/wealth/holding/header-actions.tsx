import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { valueAction } from '@orvelle/app-core/wealth/holding/holding-actions.ts';
import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import type { RecordAction } from '@orvelle/wealth/vocab/holding-writes.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { Pencil } from 'lucide-react';
import { Button } from '../../ui/button.tsx';
import { InlineEditor } from '../inline-edit/inline-editor.tsx';
import { restoreHolding, undoReceipt } from '../writes/holding-writes.ts';
import { useWealthWrite } from '../writes/use-wealth-write.ts';
import { HoldingMenu } from './holding-menu.tsx';
import { useOfferedActions } from './use-offered-actions.ts';

export interface HeaderActionsProps {
  detail: HoldingDetail;
  onRecord(action: RecordAction): void;
  onCadence(): void;
  onSell(): void;
}

export function HeaderActions({ detail, onRecord, onCadence, onSell }: HeaderActionsProps) {
  const t = useTranslations();
  const offered = useOfferedActions(detail);
  return (
    <>
      <FirstAction detail={detail} onRecord={onRecord} />
      {offered.has('recordIncome') && (
        <Button variant="secondary" onClick={() => onRecord('income')}>
          {t('wealth.holding.record_income')}
        </Button>
      )}
      {offered.has('rename') && (
        <InlineEditor
          holdingId={detail.id}
          field="name"
          initial={detail.name}
          display={detail.name}
          displayNode={
            <>
              <Pencil aria-hidden />
              {t('wealth.holding.edit')}
            </>
          }
          hint={null}
          triggerRender={<Button variant="secondary" />}
        />
      )}
      <HoldingMenu detail={detail} onCadence={onCadence} onSell={onSell} />
    </>
  );
}

/** The same button whatever it says, so that it keeps the focus when a holding is restored. */
function FirstAction({ detail, onRecord }: Pick<HeaderActionsProps, 'detail' | 'onRecord'>) {
  const t = useTranslations();
  const offered = useOfferedActions(detail);
  const write = useWealthWrite();
  const { saleReceiptId } = detail;

  const button = (labelKey: MessageKey, press: () => void) => (
    <Button loading={write.isBusy} onClick={press}>
      {t(labelKey)}
    </Button>
  );
  const record = () => onRecord(valueAction(detail));
  // A key left over from an earlier restore would make the service repeat that answer, and restore nothing.
  const restore = () =>
    write.run({ ...restoreHolding(detail), kind: `restore:${detail.recentActivity[0]?.id}` });

  if (offered.has('recordValue')) return button('wealth.holding.record', record);
  if (offered.has('recordQuantity')) return button('wealth.holding.record_quantity', record);
  if (offered.has('restore')) return button('wealth.holdings.menu.restore', restore);
  if (offered.has('undoSale') && saleReceiptId != null) {
    return button('wealth.holdings.menu.undo_sale', () =>
      write.run({ ...undoReceipt(saleReceiptId), about: detail.name }),
    );
  }
  return null;
}
