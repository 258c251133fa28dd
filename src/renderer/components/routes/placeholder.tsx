import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import { PageContent, PageHeader } from '@orvelle/ui/components/ui/page.tsx';
import { clientConfig } from '../../lib/config.ts';

/** The screen of a route that this version serves but has no page for. */
export function placeholder(titleKey: MessageKey) {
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
