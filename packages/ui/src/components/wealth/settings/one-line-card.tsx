import type { ReactNode } from 'react';
import { Card, CardTitle } from '../../ui/card.tsx';

/** A title and its controls on one line. */
export function OneLineCard({
  title,
  info,
  children,
}: {
  title: string;
  info?: ReactNode;
  children: ReactNode;
}) {
  return (
    <Card
      role="region"
      aria-label={title}
      className="flex-row flex-wrap items-center gap-x-1 gap-y-2 px-6 py-5"
    >
      <CardTitle role="heading" aria-level={2}>
        {title}
      </CardTitle>
      {info}
      <div className="ml-auto flex max-w-full flex-wrap gap-2">{children}</div>
    </Card>
  );
}
