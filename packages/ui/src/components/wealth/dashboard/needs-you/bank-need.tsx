import { bankLine, bankTitle, type Wording } from '@orvelle/app-core/wealth/needs-you-words.ts';
import { config } from '@orvelle/config/app-config.ts';
import type { BankNeedsRow } from '@orvelle/wealth/banks/needs-rows.ts';
import { Need, NeedLink, NeedTitle } from './need.tsx';

export function BankNeed({ row, wording }: { row: BankNeedsRow; wording: Wording }) {
  const { t } = wording;
  return (
    <Need title={<NeedTitle>{bankTitle(row, wording)}</NeedTitle>} line={bankLine(row, wording)}>
      {row.action === 'ADD_CREDITS' ? (
        <NeedLink href={config.routes.settingsBilling}>{t('wealth.needs.bank.add_credits')}</NeedLink>
      ) : (
        <NeedLink href={`${config.routes.settingsWealth}?reconnect=${encodeURIComponent(row.connectionId)}`}>
          {t('wealth.banks.reconnect')}
        </NeedLink>
      )}
    </Need>
  );
}
