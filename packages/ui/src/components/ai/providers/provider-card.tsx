import type { ProviderOption } from '@orvelle/ai/model-option.ts';
import type { ReactNode } from 'react';
import { cx } from '../../../lib/cx.ts';
import { Skeleton } from '../../ui/skeleton.tsx';
import { ProviderGlyph } from './provider-glyph.tsx';

const TONE_TEXT = {
  connected: 'text-primary',
  neutral: 'text-muted-foreground',
  warning: 'text-warning',
};

interface ProviderStatus {
  label: string;
  tone?: keyof typeof TONE_TEXT;
}

interface ProviderCardProps {
  provider: Pick<ProviderOption, 'id' | 'name' | 'kind'>;
  status?: ProviderStatus;
  subtitle?: string;
  /** Given where the actions are described by the provider's name. */
  nameId?: string;
  /** One menu button or one short button, so that the cards of a grid keep one height. */
  actions?: ReactNode;
  onClick?(): void;
}

const FACE = 'flex min-w-0 flex-1 items-center gap-3.5 text-left';

export function ProviderCard({ provider, status, subtitle, nameId, actions, onClick }: ProviderCardProps) {
  const face = (
    <>
      <ProviderGlyph provider={provider} />
      <span className="grid min-w-0 gap-0.5 *:truncate">
        <span id={nameId} className="text-sm font-medium">
          {provider.name}
        </span>
        {subtitle && (
          <span title={subtitle} className="text-xs text-muted-foreground">
            {subtitle}
          </span>
        )}
        {status && (
          <span className={cx('text-xs font-medium', TONE_TEXT[status.tone ?? 'neutral'])}>
            {status.label}
          </span>
        )}
      </span>
    </>
  );
  return (
    <li
      aria-label={provider.name}
      className={cx(
        'squircle-lg relative flex min-h-16 min-w-0 items-center gap-3 bg-card px-4 py-3 shadow-card select-none',
        onClick && 'transition-colors duration-100 hover:bg-accent/50',
      )}
    >
      {onClick ? (
        <button
          type="button"
          onClick={onClick}
          className={cx(FACE, 'focus-ring rounded-md after:absolute after:inset-0')}
        >
          {face}
        </button>
      ) : (
        <div className={FACE}>{face}</div>
      )}
      {actions && <div className="relative flex shrink-0 items-center">{actions}</div>}
    </li>
  );
}

/** The list that cards stand in: two columns where there is room. */
export function ProviderGrid({ children }: { children: ReactNode }) {
  return (
    <div className="@container">
      <ul className="grid grid-cols-1 gap-3 @min-[640px]:grid-cols-2">{children}</ul>
    </div>
  );
}

export function ProviderGridSkeleton() {
  return (
    <ProviderGrid>
      {['first', 'second'].map((key) => (
        <li key={key} aria-hidden>
          <Skeleton className="squircle-lg h-16" />
        </li>
      ))}
    </ProviderGrid>
  );
}
