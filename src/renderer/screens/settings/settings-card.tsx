import { Card, CardContent, CardTitle } from '@orvelle/ui/components/ui/card.tsx';
import type { ReactNode } from 'react';

/** One preference: its name, the control that ends the line, and what more there is to say. */
export function SettingsCard({
  title,
  control,
  children,
}: {
  title: string;
  control: ReactNode;
  children?: ReactNode;
}) {
  return (
    <Card className="gap-1 py-5">
      <CardContent className="flex min-h-8 flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <CardTitle role="heading" aria-level={2}>
          {title}
        </CardTitle>
        {control}
      </CardContent>
      {children && <CardContent className="pb-1">{children}</CardContent>}
    </Card>
  );
}
