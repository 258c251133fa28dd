// What the cards of the security screen are made of.
import type { LucideIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import {
  Card,
  CardAction,
  CardContent,
  CardDescription,
  CardHeader,
  CardTitle,
} from '../../components/ui/card.tsx';
import { Skeleton } from '../../components/ui/skeleton.tsx';
import { cx } from '../../lib/cx.ts';

interface SecurityCardProps {
  title: string;
  description?: string;
  action?: ReactNode;
  className?: string;
  children: ReactNode;
}

export function SecurityCard({ title, description, action, className, children }: SecurityCardProps) {
  const titleId = useId();
  return (
    <Card role="region" aria-labelledby={titleId} className={cx('gap-4', className)}>
      <CardHeader>
        <CardTitle id={titleId} role="heading" aria-level={2}>
          {title}
        </CardTitle>
        {description && <CardDescription>{description}</CardDescription>}
        {action && <CardAction>{action}</CardAction>}
      </CardHeader>
      <CardContent className="flex flex-col gap-4">{children}</CardContent>
    </Card>
  );
}

/** Words, and the button that ends their line, or stands below them where the line is too short. */
export function ActionRow({ action, children }: { action?: ReactNode; children: ReactNode }) {
  return (
    <div className="flex flex-wrap items-center gap-x-6 gap-y-3">
      <div className="min-w-0 grow basis-56 text-pretty">{children}</div>
      {action}
    </div>
  );
}

/** Ruled from edge to edge of its card, of which it is the end. */
export const DeviceList = ({ children }: { children: ReactNode }) => (
  <ul className="-mx-6 -mb-6 *:flex *:items-center *:gap-3 *:border-t *:px-6 *:py-3">{children}</ul>
);

interface DeviceRowProps {
  icon: LucideIcon;
  name: ReactNode;
  /** Those that are not text are left out. */
  facts: (string | null | undefined)[];
  action?: ReactNode;
}

export function DeviceRow({ icon: Icon, name, facts, action }: DeviceRowProps) {
  return (
    <li>
      <span className="icons flex size-8 shrink-0 items-center justify-center rounded-full bg-muted text-muted-foreground">
        <Icon aria-hidden />
      </span>
      <div className="min-w-0 flex-1">
        <div className="flex min-h-6 flex-wrap items-center gap-x-2 font-medium wrap-anywhere">{name}</div>
        <div className="figures flex flex-wrap gap-x-4 text-muted-foreground">
          {facts.filter(Boolean).map((fact) => (
            <span key={fact}>{fact}</span>
          ))}
        </div>
      </div>
      {action}
    </li>
  );
}

export function DeviceListPlaceholder() {
  return (
    <DeviceList>
      <li aria-busy>
        <Skeleton className="size-8 rounded-full" />
        <div className="flex h-11 flex-col justify-around">
          <Skeleton className="h-3.5 w-40" />
          <Skeleton className="h-3.5 w-64" />
        </div>
      </li>
    </DeviceList>
  );
}
