import { ArrowRight } from 'lucide-react';
import type { ComponentProps } from 'react';
import { Skeleton } from '../../ui/skeleton.tsx';
import { Link } from '../navigation.tsx';

type SummaryLinkProps = Omit<ComponentProps<typeof Link>, 'className'> & {
  /** Names where it leads, before the arrow. */
  door?: string;
};

/** A one-line summary: a ruled row that leads to the page with the whole story. */
export function SummaryLink({ door, children, ...props }: SummaryLinkProps) {
  return (
    <Link
      {...props}
      className="group figures flex flex-wrap items-center gap-x-3 gap-y-1 border-b py-3 text-muted-foreground hover:text-foreground"
    >
      <span className="flex min-w-0 flex-1 basis-48 flex-wrap items-baseline gap-x-3">{children}</span>
      <span className="inline-flex items-center gap-1.5 font-medium text-primary">
        {door}
        <ArrowRight aria-hidden className="size-4 transition-transform group-hover:translate-x-0.5" />
      </span>
    </Link>
  );
}

export function SummaryAmount(props: Omit<ComponentProps<'b'>, 'className'>) {
  return <b {...props} className="text-base font-semibold wrap-anywhere text-foreground" />;
}

export function SummaryLinkSkeleton() {
  return (
    <div aria-busy className="border-b py-4">
      <Skeleton className="h-4 w-72 max-w-full" />
    </div>
  );
}
