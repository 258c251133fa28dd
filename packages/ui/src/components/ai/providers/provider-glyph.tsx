import type { ProviderOption } from '@orvelle/ai/model-option.ts';
import { getInitials } from '@orvelle/utils/helpers/initials.ts';
import { Terminal } from 'lucide-react';
import { cx } from '../../../lib/cx.ts';

interface ProviderGlyphProps {
  provider: Pick<ProviderOption, 'name' | 'kind'>;
  className?: string;
}

/** Hidden from a screen reader, which would say the initial before the name that stands beside it. */
export function ProviderGlyph({ provider: { name, kind }, className }: ProviderGlyphProps) {
  const [initial] = getInitials(name, null, '?');
  return (
    <span
      aria-hidden
      className={cx(
        'squircle relative grid size-8 shrink-0 place-items-center bg-muted text-sm font-semibold',
        className,
      )}
    >
      {initial}
      <span className="absolute -right-1.5 -bottom-1 grid size-4 place-items-center rounded-full bg-card text-muted-foreground shadow-card">
        {kind === 'cli' || kind === 'runner' ? (
          <Terminal className="size-2.5" strokeWidth={2.5} />
        ) : (
          <svg aria-hidden viewBox="0 0 10 10" className="size-2.5 fill-current">
            <path d="M5 0 6.5 3.5 10 5 6.5 6.5 5 10 3.5 6.5 0 5 3.5 3.5Z" />
          </svg>
        )}
      </span>
    </span>
  );
}
