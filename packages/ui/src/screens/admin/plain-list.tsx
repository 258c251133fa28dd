// Parts for lists that neither sort nor select, and so need no table engine.
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { TableView } from '@orvelle/app-core/tables/use-table-view.ts';
import type { ReactNode } from 'react';
import { Button } from '../../components/ui/button.tsx';
import { Spinner } from '../../components/ui/spinner.tsx';
import { Table, TableBody, TableHead, TableHeader, TableRow } from '../../components/ui/table.tsx';
import { TryAgainButton } from '../../components/ui/try-again-button.tsx';

export function ListSpinner() {
  const t = useTranslations('screens.table');
  return (
    <div
      role="status"
      aria-label={t('loading')}
      className="grid h-32 place-items-center text-muted-foreground"
    >
      <Spinner />
    </div>
  );
}

export function RetryButton({ onRetry }: { onRetry(): void }) {
  const t = useTranslations('screens.admin.announcements');
  return (
    <TryAgainButton variant="outline" size="sm" onClick={onRetry}>
      {t('retry')}
    </TryAgainButton>
  );
}

interface PlainTableProps {
  heads: string[];
  /** Adds a last column without a heading, for buttons. */
  hasActions?: boolean;
  children: ReactNode;
}

export function PlainTable({ heads, hasActions, children }: PlainTableProps) {
  return (
    // The keyboard can only scroll what has the focus. Without buttons in it, the table itself must take it.
    <Table tabIndex={hasActions ? undefined : 0} className="focus-ring rounded-sm">
      <TableHeader>
        <TableRow>
          {heads.map((head) => (
            <TableHead key={head}>{head}</TableHead>
          ))}
          {hasActions && <td />}
        </TableRow>
      </TableHeader>
      <TableBody>{children}</TableBody>
    </Table>
  );
}

interface PlainPagerProps {
  texts: 'announcements' | 'email_analytics.blocked';
  pager: TableView['pager'];
  total: number;
}

export function PlainPager({ texts, pager, total }: PlainPagerProps) {
  const t = useTranslations('screens.admin');
  const { pageSize, pageIndex, onPageIndexChangeAction: goTo } = pager;
  if (total <= pageSize) return null;
  const to = Math.min((pageIndex + 1) * pageSize, total);
  return (
    <div className="flex flex-wrap items-center gap-2">
      <p className="figures grow text-muted-foreground">
        {t(`${texts}.showing_of`, { from: pageIndex * pageSize + 1, to, total })}
      </p>
      <Button variant="outline" size="sm" disabled={pageIndex === 0} onClick={() => goTo(pageIndex - 1)}>
        {t(`${texts}.previous`)}
      </Button>
      <Button variant="outline" size="sm" disabled={to === total} onClick={() => goTo(pageIndex + 1)}>
        {t(`${texts}.next`)}
      </Button>
    </div>
  );
}
