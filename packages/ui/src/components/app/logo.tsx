import { cx } from '../../lib/cx.ts';
import { Mark } from './mark.tsx';

interface LogoProps {
  name: string;
  showName?: boolean;
  className?: string;
}

export function Logo({ name, showName = true, className }: LogoProps) {
  return (
    <span
      className={cx(
        'flex min-w-0 items-center gap-2 text-base font-semibold tracking-[-0.01em] text-foreground select-none',
        className,
      )}
    >
      <Mark className="size-5 shrink-0" />
      {showName && <span className="truncate">{name}</span>}
    </span>
  );
}
