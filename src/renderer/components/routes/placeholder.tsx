import { PageContent, PageHeader } from '@orvelle/ui/components/ui/page.tsx';
import { useTranslations } from 'use-intl';
import { clientConfig } from '../../lib/config.ts';

/** The screen of a route that this version serves but has no page for. */
export function placeholder(titleKey: string) {
  return function Placeholder() {
    const t = useTranslations();
    return (
      <PageContent>
        <PageHeader
          title={t(titleKey)}
          description={t('app.not_in_version', { name: clientConfig.displayName })}
        />
      </PageContent>
    );
  };
}
