import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import type { ReactNode } from 'react';
import { cx } from '../../../lib/cx.ts';
import { Card, CardContent, CardHeader, CardTitle } from '../../ui/card.tsx';
import { EmptyState } from '../../ui/empty-state.tsx';
import { TryAgainButton } from '../../ui/try-again-button.tsx';

/** In a narrow card two switches get a line of their own, with tighter segments, and at last one line each. */
const CHART_CONTROLS = [
  'ml-auto flex flex-wrap justify-between gap-2 @max-[30rem]/card-header:has-[>:nth-child(2)]:w-full',
  '@max-[30rem]/card-header:**:data-[slot=tabs-trigger]:px-1.5',
  '@max-[17rem]/card-header:**:data-[slot=tabs-trigger]:min-w-7 @max-[17rem]/card-header:**:data-[slot=tabs-trigger]:px-1',
];

interface ChartCardProps {
  title: string;
  /** Follows the title. */
  badge?: ReactNode;
  /** The switches, at the header's far end. */
  controls?: ReactNode;
  /** Gives the body its height, which is then the same whatever it shows. */
  bodyClassName: string;
  'data-testid'?: string;
  children: ReactNode;
}

export function ChartCard({ title, badge, controls, bodyClassName, children, ...marks }: ChartCardProps) {
  return (
    <Card {...marks} role="region" aria-label={title} className="gap-4 pb-3">
      <CardHeader>
        <div className="flex min-w-0 flex-wrap items-center gap-x-3 gap-y-2">
          <CardTitle role="heading" aria-level={2}>
            {title}
          </CardTitle>
          {badge}
          {controls && <div className={cx(CHART_CONTROLS)}>{controls}</div>}
        </div>
      </CardHeader>
      <CardContent className={cx('pr-5', bodyClassName)}>{children}</CardContent>
    </Card>
  );
}

/** Stands where the chart would. */
export function ChartNotice(props: { title: string; description?: string; action?: ReactNode }) {
  return <EmptyState variant="bare" size="compact" className="size-full" {...props} />;
}

interface ChartFailureProps {
  error: MessageKey;
  isLoading: boolean;
  refresh(): unknown;
}

export function ChartFailure({ error, isLoading, refresh }: ChartFailureProps) {
  const t = useTranslations();
  return (
    <ChartNotice
      title={t(error)}
      action={
        <TryAgainButton variant="secondary" size="sm" loading={isLoading} onClick={refresh}>
          {t('wealth.dashboard.error_retry')}
        </TryAgainButton>
      }
    />
  );
}

export function RestatingNotice() {
  const t = useTranslations();
  return (
    <ChartNotice
      title={t('wealth.dashboard.history_restating')}
      description={t('wealth.dashboard.history_restating_hint')}
    />
  );
}
