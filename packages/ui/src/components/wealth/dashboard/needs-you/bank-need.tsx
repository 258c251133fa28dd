import { bankLine, bankTitle, type Wording } from '@orvelle/app-core/wealth/needs-you-words.ts';
import { config } from '@orvelle/config/app-config.ts';
import type { BankNeedsRow } from '@orvelle/wealth/banks/needs-rows.ts';
import { useWorkspaceAccess } from '../../workspace-access.tsx';
import { Need, NeedLink, NeedTitle } from './need.tsx';

/** Only the owner can renew a connection or pay for it. */
export function BankNeed({ row, wording }: { row: BankNeedsRow; wording: Wording }) {
  const { isOwner } = useWorkspaceAccess();
  return (
    <Need title={<NeedTitle>{bankTitle(row, wording)}</NeedTitle>} line={bankLine(row, wording)}>
      {isOwner && <BankLink row={row} wording={wording} />}
    </Need>
  );
}

function BankLink({ row, wording: { t } }: { row: BankNeedsRow; wording: Wording }) {
  if (row.action === 'ADD_CREDITS')
    return <NeedLink href={config.routes.settingsBilling}>{t('wealth.needs.bank.add_credits')}</NeedLink>;
  return (
    <NeedLink href={`${config.routes.settingsWealth}?reconnect=${encodeURIComponent(row.connectionId)}`}>
      {t('wealth.banks.reconnect')}
    </NeedLink>
  );
}
