import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { FailureCard } from '@orvelle/ui/components/ui/failure-card.tsx';
import { Skeleton } from '@orvelle/ui/components/ui/skeleton.tsx';
import { RecentChangesCard } from '@orvelle/ui/components/wealth/activity/recent-changes-card.tsx';
import { SettingsChrome } from '../../components/settings/settings-chrome.tsx';
import { useWealthSettingsQuery } from '../../wealth/use-wealth-settings-query.ts';

export function WealthSettingsScreen() {
  return (
    // Rows lay themselves out by the page's area, of which the settings rail leaves them only a part.
    <SettingsChrome contentClassName="@container/main">
      <WealthSettings />
    </SettingsChrome>
  );
}

function WealthSettings() {
  const t = useTranslations();
  const { data, error } = useWealthSettingsQuery();
  if (data) return <RecentChangesCard baseCurrency={data.org.baseCurrency} />;
  if (!error) return <Skeleton className="h-96" />;
  return <FailureCard title={t('wealth.holdings.load_failed')} />;
}
