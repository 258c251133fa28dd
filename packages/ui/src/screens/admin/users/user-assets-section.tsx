import type { AdminAssetsHolding, AdminAssetsWorkspace } from '@orvelle/app-core/admin/admin-rows.ts';
import { useUserAssets } from '@orvelle/app-core/admin/queries/use-user-assets.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatMoney } from '@orvelle/app-core/wealth/format.ts';
import { memo } from 'react';
import { Badge } from '../../../components/ui/badge.tsx';
import { Skeleton } from '../../../components/ui/skeleton.tsx';
import { TryAgainButton } from '../../../components/ui/try-again-button.tsx';
import { NO_VALUE } from '../../_shared/table/local-date.tsx';
import { SheetSection } from '../details-sheet.tsx';
import { MONEY_LOCALE } from './user-marks.tsx';

/** A debt of 100 is shown as -100, because that is what it adds to the total. */
function signedValue({ value, side }: AdminAssetsHolding) {
  if (!value || side !== 'LIABILITY') return value;
  return value.startsWith('-') ? value.slice(1) : `-${value}`;
}

const RUN_LENGTH = 100;
const LINE_REM = 3;

/** Cuts the holdings into runs, so that the browser lays out only those that are in sight. */
const inRuns = (holdings: AdminAssetsHolding[]) =>
  Object.values(Object.groupBy(holdings, (_, index) => Math.floor(index / RUN_LENGTH))).filter(
    (run) => run !== undefined,
  );

/** Memoised, because a book may have thousands of lines, and an act on the account changes none of them. */
export const UserAssetsSection = memo(function UserAssetsSection({ userId }: { userId: string }) {
  const t = useTranslations('screens.admin.users.assets');
  return (
    <SheetSection title={t('title')}>
      <UserAssets userId={userId} />
    </SheetSection>
  );
});

function UserAssets({ userId }: { userId: string }) {
  const t = useTranslations('screens.admin.users.assets');
  const { data, error, isLoading, refresh } = useUserAssets(userId);

  if (error && !isLoading) {
    return (
      <div role="alert" className="flex items-center justify-between gap-3">
        <p className="text-muted-foreground">{t('error')}</p>
        <TryAgainButton variant="outline" size="sm" onClick={refresh}>
          {t('retry')}
        </TryAgainButton>
      </div>
    );
  }
  if (!data) {
    return (
      <div role="status" aria-label={t('loading')} className="grid gap-3">
        <Skeleton className="h-5 w-1/2" />
        <Skeleton className="h-5" />
        <Skeleton className="h-5" />
      </div>
    );
  }
  if (data.workspaces.length === 0) return <p className="text-muted-foreground">{t('empty')}</p>;

  return (
    <div className="flex flex-col gap-5">
      {data.workspaces.map((workspace) => (
        <WorkspaceAssets key={workspace.organizationId} workspace={workspace} />
      ))}
      <div>
        <p className="flex flex-wrap items-baseline justify-between gap-x-4 font-medium">
          {t('net_worth')}
          <span className="figures text-xl font-semibold">
            {formatMoney(data.netWorthUsd, 'USD', { locale: MONEY_LOCALE, dash: NO_VALUE })}
          </span>
        </p>
        <p className="mt-1 text-xs text-muted-foreground">{t('net_worth_hint')}</p>
      </div>
    </div>
  );
}

function WorkspaceAssets({ workspace }: { workspace: AdminAssetsWorkspace }) {
  const t = useTranslations('screens.admin.users.assets');
  const { name, isPersonal, baseCurrency, holdings, total } = workspace;
  const money = (amount?: string | null) =>
    formatMoney(amount, baseCurrency, { locale: MONEY_LOCALE, dash: t('not_valued') });

  return (
    <section aria-label={name} className="divide-y">
      <h4 className="flex items-center gap-2 pb-1.5 font-medium">
        <span className="truncate">{name}</span>
        {isPersonal && name !== t('personal') && <Badge variant="secondary">{t('personal')}</Badge>}
        <span className="text-xs font-normal text-muted-foreground">{baseCurrency}</span>
      </h4>
      {holdings.length === 0 ? (
        <p className="py-3 text-muted-foreground">{t('workspace_empty')}</p>
      ) : (
        <div className="py-1.5">
          {inRuns(holdings).map((run) => (
            <ul
              key={run[0]!.id}
              className="[content-visibility:auto]"
              style={{ containIntrinsicHeight: `auto ${run.length * LINE_REM}rem` }}
            >
              {run.map((holding) => (
                <li key={holding.id} className="grid grid-cols-[minmax(0,1fr)_auto] gap-x-4 py-1.5">
                  <span className="truncate">{holding.name}</span>
                  <span className="figures text-right">{money(signedValue(holding))}</span>
                  <span className="truncate text-xs text-muted-foreground">{holding.typeLabel}</span>
                  {(holding.status === 'stale' || holding.status === 'unpriced') && (
                    <span className="text-right text-xs text-warning">{t(`status.${holding.status}`)}</span>
                  )}
                </li>
              ))}
            </ul>
          ))}
        </div>
      )}
      <p className="flex justify-between gap-4 pt-3 font-medium">
        {t('total')}
        <span className="figures">{money(total)}</span>
      </p>
    </section>
  );
}
