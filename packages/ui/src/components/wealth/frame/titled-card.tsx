import type { ReactNode, Ref } from 'react';
import { cx } from '../../../lib/cx.ts';
import { Card, CardContent, CardHeader, CardTitle } from '../../ui/card.tsx';

/** The rows of a card, with a hairline between them. */
export const RULED_LIST = 'divide-y *:py-3 *:first:pt-0 *:last:pb-0';

interface TitledCardProps {
  ref?: Ref<HTMLDivElement>;
  title: string;
  /** Stands right after the title. */
  info?: ReactNode;
  /** Stands beside the title. */
  description?: string;
  /** Ends the title's row, and goes below it where the card is too narrow. */
  action?: ReactNode;
  className?: string;
  'data-testid'?: string;
  children: ReactNode;
}

/** A section of a page. Where its row makes it higher, its content gets that height too. */
export function TitledCard({
  title,
  info,
  description,
  action,
  className,
  children,
  ...marks
}: TitledCardProps) {
  return (
    <Card {...marks} role="region" aria-label={title} className={cx('min-w-0', className)}>
      <CardHeader className="flex flex-wrap items-center justify-between gap-y-2">
        <CardTitle role="heading" aria-level={2}>
          {title}
        </CardTitle>
        {info && <span className="mr-auto -ml-2 flex">{info}</span>}
        {description && <p className="figures mr-auto text-muted-foreground">{description}</p>}
        {action}
      </CardHeader>
      <CardContent className="flex flex-1 flex-col">{children}</CardContent>
    </Card>
  );
}
