import { recentChangesShortRows } from '@orvelle/app-core/wealth/activity-rows.ts';
import { useState } from 'react';
import { Skeleton } from '../../ui/skeleton.tsx';
import { FoldToggle } from '../frame/fold-toggle.tsx';
import { useTranslations } from '../i18n.ts';
import { ReadFailedCard } from '../reads/read-failed-card.tsx';
import { RecentActivity } from './recent-activity.tsx';
import { useRecent } from './use-recent.ts';

const RECENT_CHANGES_LIMIT = 50;

/** Where a change is taken back across the whole record. The dashboard's "See all" leads here. */
export function RecentChangesCard({ baseCurrency }: { baseCurrency: string }) {
  const t = useTranslations();
  const { data, error, isLoading, refresh } = useRecent(undefined, RECENT_CHANGES_LIMIT);
  const [showsAll, setShowsAll] = useState(false);
  if (!data && error) return <ReadFailedCard onRetry={refresh} isRetrying={isLoading} />;
  if (!data) return <Skeleton className="h-96" />;

  const shortRows = recentChangesShortRows(data.items);
  return (
    <RecentActivity
      items={showsAll ? data.items : shortRows}
      receipts={data.receipts}
      baseCurrency={baseCurrency}
      onChanged={refresh}
    >
      {(showsAll || shortRows.length < data.items.length) && (
        <FoldToggle isUnfolded={showsAll} onChange={setShowsAll}>
          {t(showsAll ? 'wealth.settings.recent_show_fewer' : 'wealth.settings.recent_show_all')}
        </FoldToggle>
      )}
    </RecentActivity>
  );
}
