import type { BillingHistoryRow } from '@orvelle/app-core/api/billing-routes.ts';
import { useBillingHistoryQuery } from '@orvelle/app-core/billing/billing-queries.ts';
import type { BillingHistoryRequest } from '@orvelle/app-core/billing/billing-reads.ts';
import { useTranslations, withTranslator } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useHostSeam } from '@orvelle/app-core/seams/seams.tsx';
import { useEffect, useState } from 'react';
import { toast } from 'sonner';
import { PageHeader } from '../../../components/ui/page.tsx';
import { BillingHistoryDataTable } from './billing-history-data-table.tsx';
import { BillingHistoryInvoiceButton } from './billing-history-invoice-button.tsx';
import { BillingHistoryTableToolbar } from './billing-history-table-toolbar.tsx';

const FIRST_PAGE: BillingHistoryRequest = { type: 'all', pageIndex: 0, pageSize: 25 };
const NO_LINES: readonly BillingHistoryRow[] = [];

const renderInvoiceButton = (logId: string) => <BillingHistoryInvoiceButton logId={logId} />;

export const BillingHistoryScreen = withTranslator(BillingHistory);

function BillingHistory({ chromeNamesSection }: { chromeNamesSection?: boolean }) {
  const t = useTranslations('screens.billingHistory');
  const { chromeDrawsTitle } = useHostSeam();
  const [request, setRequest] = useState(FIRST_PAGE);
  const { page, isLoading, isError } = useBillingHistoryQuery(request);
  const ask = (change: Partial<BillingHistoryRequest>) =>
    setRequest((current) => ({ ...current, pageIndex: 0, ...change }));

  const failure = isError ? t('load_failed') : null;
  useEffect(() => {
    if (failure) toast.error(failure, { id: failure });
  }, [failure]);

  return (
    <>
      <PageHeader
        title={t('title')}
        className="@max-4xl/main:under-panel-button:first:mt-0" // the settings' menu stands between them
        level={chromeDrawsTitle || chromeNamesSection ? 2 : 1}
        actions={
          <BillingHistoryTableToolbar
            typeFilter={request.type}
            onTypeFilterChangeAction={(type) => ask({ type })}
          />
        }
      />
      <BillingHistoryDataTable
        data={page?.logs ?? NO_LINES}
        total={page?.total ?? 0}
        isLoading={isLoading}
        renderInvoiceButton={renderInvoiceButton}
        pageSize={request.pageSize}
        pageIndex={request.pageIndex}
        onPageSizeChangeAction={(pageSize) => ask({ pageSize })}
        onPageIndexChangeAction={(pageIndex) => ask({ pageIndex })}
      />
    </>
  );
}
