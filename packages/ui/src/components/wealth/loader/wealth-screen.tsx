import { useWorkspaceKeyChange } from '@orvelle/app-core/workspace/use-workspace-key-change.ts';
import { useQuery } from '@tanstack/react-query';
import { Fragment, type ReactNode, useState } from 'react';
import { cx } from '../../../lib/cx.ts';
import { FailureCard } from '../../ui/failure-card.tsx';
import { PageContent } from '../../ui/page.tsx';
import { Skeleton } from '../../ui/skeleton.tsx';
import { WEALTH_PAGE_CONTAINER } from '../frame/page-frame.ts';
import { useTranslations } from '../i18n.ts';
import { useWorkspace } from '../workspace.ts';

interface WealthScreenProps<Data> {
  /** Begin it with "wealth", or no write marks the answer stale. */
  queryKey: readonly string[];
  /** Rejects when the read failed. */
  load(): Promise<Data>;
  className?: string;
  children(data: NonNullable<Data>): ReactNode;
}

/** Where a route's first answer is cached. It keeps to the last workspace while the next one settles. */
export function useWealthScreenKey(queryKey: readonly string[]) {
  const { key } = useWorkspace();
  const [settledKey, setSettledKey] = useState(key);
  useWorkspaceKeyChange(key, () => setSettledKey(key));
  return [...queryKey, key ?? settledKey];
}

/** Reads a route's first answer, and draws the screen once that is in. */
export function WealthScreen<Data>({ queryKey, load, className, children }: WealthScreenProps<Data>) {
  const t = useTranslations();
  const key = useWealthScreenKey(queryKey);
  const { data, isPending } = useQuery({ queryKey: key, queryFn: load, enabled: key.at(-1) !== null });

  function content() {
    // An answer in hand outlasts a failed re-read. Another question is another screen, with state of its own.
    if (data != null) return <Fragment key={JSON.stringify(key)}>{children(data)}</Fragment>;
    if (isPending) return <WealthScreenSkeleton />;
    return <FailureCard title={t('wealth.holdings.load_failed')} />;
  }

  return <PageContent className={cx(WEALTH_PAGE_CONTAINER, className)}>{content()}</PageContent>;
}

export function WealthScreenSkeleton() {
  return (
    <div aria-busy className="flex flex-col gap-6">
      <Skeleton className="h-28 rounded-xl" />
      <Skeleton className="h-64 rounded-xl" />
      <Skeleton className="h-40 rounded-xl" />
    </div>
  );
}
