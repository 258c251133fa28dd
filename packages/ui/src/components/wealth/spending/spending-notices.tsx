import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatDated } from '@orvelle/app-core/wealth/format.ts';
import {
  type SpendingBankNotice,
  spendingBankNotices,
} from '@orvelle/app-core/wealth/spending/page-state.ts';
import type { BankConnection } from '@orvelle/wealth/wire/banks.ts';
import { RefreshCw } from 'lucide-react';
import { Button } from '../../ui/button.tsx';
import { AddCreditsLink } from '../banks/add-credits-link.tsx';
import { Banner } from '../banks/banner.tsx';
import { useMoneyOptions } from '../use-money-options.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';

interface SpendingNoticesProps {
  connections: BankConnection[];
  onReconnect(connection: BankConnection): void;
}

export function SpendingNotices({ connections, onReconnect }: SpendingNoticesProps) {
  const notices = spendingBankNotices(connections);
  if (notices.length === 0) return null;
  return (
    <ul data-testid="spending-notices" className="flex flex-col gap-2">
      {notices.map((notice) => (
        <li key={`${notice.kind} ${notice.connectionId}`} data-testid={`spending-notice-${notice.kind}`}>
          <Notice
            {...notice}
            onReconnect={() => onReconnect(connections.find(({ id }) => id === notice.connectionId)!)}
          />
        </li>
      ))}
    </ul>
  );
}

function Notice({ kind, bank, account, endsOn, onReconnect }: SpendingBankNotice & { onReconnect(): void }) {
  const t = useTranslations();
  const { locale, dash } = useMoneyOptions();
  const { isOwner } = useWorkspaceAccess();
  const reconnect = isOwner && (
    <Button variant="outline" size="sm" onClick={onReconnect}>
      {t('wealth.spending.states.reconnect')}
    </Button>
  );

  switch (kind) {
    case 'ENDED':
      return (
        <Banner tone="destructive" action={reconnect}>
          {t('wealth.spending.states.ended', { bank })}
        </Banner>
      );
    case 'PAUSED':
      return (
        <Banner
          tone="warning"
          action={isOwner && <AddCreditsLink variant="outline" label={t('wealth.banks.add_credits')} />}
        >
          {t('wealth.spending.states.paused', { bank, account: account ?? bank })}
        </Banner>
      );
    case 'ENDING':
      return (
        <Banner tone="warning" action={reconnect}>
          {t('wealth.spending.states.ending', {
            bank,
            date: formatDated(endsOn, 'DAY', { locale, unknownLabel: dash }),
          })}
        </Banner>
      );
    case 'IMPORTING':
      return (
        <p className="icons flex min-h-8 items-center gap-2.5 border-l-2 border-primary pl-3">
          <RefreshCw aria-hidden className="animate-spin text-primary [animation-duration:2.5s]" />
          {t('wealth.spending.states.importing_notice', { bank })}
        </p>
      );
  }
}
