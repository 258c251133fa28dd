import type { InvoiceLinks } from '@orvelle/app-core/api/billing-routes.ts';
import { useApiClient } from '@orvelle/app-core/api/use-api-client.ts';
import { fetchInvoiceLinks } from '@orvelle/app-core/billing/billing-reads.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useExternalSeam } from '@orvelle/app-core/seams/seams.tsx';
import { Download, Ellipsis, ExternalLink } from 'lucide-react';
import { toast } from 'sonner';
import { Button } from '../../../components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '../../../components/ui/dropdown-menu.tsx';
import { useWrite } from '../../../hooks/use-write.ts';

export function BillingHistoryInvoiceButton({ logId }: { logId: string }) {
  const t = useTranslations('screens.billingHistory.invoice');
  const client = useApiClient();
  const external = useExternalSeam();
  const { run, isBusy } = useWrite();

  // The links are read at every press, because those of a payment provider expire.
  const open = (choose: (links: InvoiceLinks) => string) =>
    run(async () => {
      const links = await fetchInvoiceLinks(client, logId).catch(() => null);
      if (!links) return toast.error(t('fetch_failed'));
      const target = choose(links);
      if (target) external.open(target);
    });

  return (
    <DropdownMenu>
      <DropdownMenuTrigger
        aria-label={t('title')}
        render={<Button variant="ghost" size="icon-sm" loading={isBusy} />}
      >
        {!isBusy && <Ellipsis />}
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end" className="min-w-44">
        <DropdownMenuItem onClick={() => open(({ url }) => url)}>
          <ExternalLink />
          {t('view')}
        </DropdownMenuItem>
        <DropdownMenuItem onClick={() => open(({ url, pdfUrl }) => pdfUrl ?? url)}>
          <Download />
          {t('download')}
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}
