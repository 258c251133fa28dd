import { Landmark } from 'lucide-react';
import { useState } from 'react';
import { cx } from '../../../lib/cx.ts';

const SIZES = { sm: 'size-6 rounded-md text-xs', md: 'squircle size-9 text-sm' };

interface BankLogoProps {
  name: string;
  logoUrl?: string | null;
  size?: keyof typeof SIZES;
}

/** Only decoration: the name always stands beside it. */
export function BankLogo({ name, logoUrl, size = 'md' }: BankLogoProps) {
  const [hasFailed, setHasFailed] = useState(false);
  const tile = cx('shrink-0', SIZES[size]);
  if (logoUrl && !hasFailed) {
    return (
      <img src={logoUrl} alt="" className={cx(tile, 'object-contain')} onError={() => setHasFailed(true)} />
    );
  }
  const [initial] = name.trim();
  return (
    <span
      aria-hidden
      className={cx(tile, 'icons grid place-items-center bg-muted font-semibold text-muted-foreground')}
    >
      {initial?.toUpperCase() ?? <Landmark />}
    </span>
  );
}
