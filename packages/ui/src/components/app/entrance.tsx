import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';
import { Card } from '../ui/card.tsx';
import { Horizon } from './horizon.tsx';

/** The page before the application opens: one card above the rising line. It scrolls in a low window. */
export function Entrance({ className, ...props }: ComponentProps<typeof Card>) {
  return (
    <main className="fixed inset-x-0 top-(--window-title-bar-height) bottom-0 bg-sidebar">
      <Horizon />
      <div className="relative grid h-full place-items-center overflow-y-auto p-6">
        <Card {...props} className={cx('w-full p-8 shadow-popover', className)} />
      </div>
    </main>
  );
}
