import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { PageContent, PageHeader } from '@orvelle/ui/components/ui/page.tsx';
import { cx } from '@orvelle/ui/lib/cx.ts';
import type { ReactNode } from 'react';

/** The column of a settings section that has no title of its own. */
export function SettingsChrome({
  contentClassName,
  children,
}: {
  contentClassName?: string;
  children: ReactNode;
}) {
  const t = useTranslations('app');
  return (
    <PageContent width="narrow" className={cx('flex flex-col gap-6', contentClassName)}>
      <PageHeader title={t('nav_settings')} />
      {children}
    </PageContent>
  );
}
