import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Info } from 'lucide-react';
import type { ReactNode } from 'react';
import { cx } from '../../../lib/cx.ts';
import { Popover, PopoverContent, PopoverTrigger } from '../../ui/popover.tsx';

interface InfoControlProps {
  /** Names what is explained. */
  label: string;
  children: ReactNode;
  className?: string;
}

/** Stands beside a label. It opens on a press, since a finger cannot hover. */
export function InfoControl({ label, children, className }: InfoControlProps) {
  const name = useTranslations()('wealth.common.about', { label });
  return (
    <Popover>
      <PopoverTrigger
        aria-label={name}
        className={cx(
          'focus-ring inline-grid size-6 shrink-0 place-items-center rounded-full text-muted-foreground',
          'hover:text-foreground popup-open:text-foreground',
          className,
        )}
      >
        <Info aria-hidden className="size-4" />
      </PopoverTrigger>
      <PopoverContent aria-label={name} className="text-sm text-pretty">
        {children}
      </PopoverContent>
    </Popover>
  );
}
