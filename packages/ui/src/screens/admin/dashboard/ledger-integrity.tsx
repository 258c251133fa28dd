import type { FinanceIntegrity } from '@orvelle/app-core/admin/finance-overview.ts';
import { useLinkSeam } from '@orvelle/app-core/seams/seams.tsx';
import { Table, TableBody, TableCell, TableHeader, TableRow } from '../../../components/ui/table.tsx';
import { useFinanceT } from './finance-t.ts';
import { formatCreditsAmount } from './format.ts';
import { billingLogsHref, EntityName, entityKey } from './ledger-entity.tsx';
import { isLedgerBalanced } from './money-rules.ts';
import { PanelColumnHead, PanelSection, StatLabel, StatNote, StatValue } from './panel.tsx';
import { StatusChip } from './status-chip.tsx';

const signedCredits = (credits: number) => formatCreditsAmount(credits, { signed: true });

export function LedgerIntegrity({ integrity }: { integrity: FinanceIntegrity }) {
  const t = useFinanceT();
  const { ledgerDelta, mismatches, debtors } = integrity;
  return (
    <PanelSection
      title={t('integrity_title')}
      hint={`${t('integrity_description')} ${t('all_time_note')}`}
      className="gap-5 py-6 *:first:text-base"
    >
      <div className="flex flex-col gap-1.5">
        <StatLabel>{t('integrity_delta')}</StatLabel>
        {isLedgerBalanced(integrity) ? (
          <StatusChip tone="positive" label={t('integrity_balanced')} />
        ) : (
          <div className="flex flex-wrap items-center gap-3">
            <StatValue>{signedCredits(ledgerDelta)}</StatValue>
            <StatusChip tone="negative" label={t('integrity_unbalanced')} />
          </div>
        )}
      </div>
      <PanelSection title={t('integrity_mismatches_title')}>
        {mismatches.length === 0 ? (
          <StatNote>{t('integrity_mismatches_empty')}</StatNote>
        ) : (
          <Mismatches mismatches={mismatches} />
        )}
      </PanelSection>
      <PanelSection title={t('debtors_title')} hint={t('debtors_description')}>
        {debtors.length === 0 ? (
          <StatNote>{t('debtors_empty')}</StatNote>
        ) : (
          <ul>
            {debtors.map((debtor) => (
              <li key={entityKey(debtor)} className="flex justify-between gap-3 border-t py-3 last:pb-0">
                <EntityName entity={debtor} />
                <span className="figures font-medium">{formatCreditsAmount(debtor.balance)}</span>
              </li>
            ))}
          </ul>
        )}
      </PanelSection>
    </PanelSection>
  );
}

function Mismatches({ mismatches }: Pick<FinanceIntegrity, 'mismatches'>) {
  const t = useFinanceT();
  const { Link } = useLinkSeam();
  return (
    <Table>
      <TableHeader>
        <TableRow>
          <PanelColumnHead>{t('integrity_column_entity')}</PanelColumnHead>
          <PanelColumnHead numeric>{t('integrity_column_balance')}</PanelColumnHead>
          <PanelColumnHead numeric>{t('integrity_column_ledger')}</PanelColumnHead>
          <PanelColumnHead numeric>{t('integrity_column_delta')}</PanelColumnHead>
          <td />
        </TableRow>
      </TableHeader>
      <TableBody>
        {mismatches.map((row) => (
          <TableRow key={entityKey(row)} className="figures text-right">
            <TableCell className="max-w-64">
              <EntityName entity={row} />
            </TableCell>
            <TableCell className="text-muted-foreground">{formatCreditsAmount(row.balance)}</TableCell>
            <TableCell className="text-muted-foreground">{formatCreditsAmount(row.ledgerSum)}</TableCell>
            <TableCell className="font-medium">{signedCredits(row.delta)}</TableCell>
            <TableCell>
              <Link
                href={billingLogsHref(row.entityId)}
                className="focus-ring rounded-sm font-medium text-primary underline-offset-4 hover:underline"
              >
                {t('integrity_view_logs')}
              </Link>
            </TableCell>
          </TableRow>
        ))}
      </TableBody>
    </Table>
  );
}
