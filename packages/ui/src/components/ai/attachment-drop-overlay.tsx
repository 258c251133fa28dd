import { Paperclip } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';

type AttachmentDropOverlayProps = ComponentProps<'div'> & { label: string; hint?: string };

/**
 * Covers a surface while files are dragged over it, and lets the drop through to that surface. `className`
 * gives its place and, as a padding, the margin of its frame. The veil reaches beyond the frame, which would
 * otherwise cut through lines of text.
 */
export function AttachmentDropOverlay({ label, hint, className, ...props }: AttachmentDropOverlayProps) {
  return (
    <div
      aria-hidden
      {...props}
      className={cx('pointer-events-none bg-background/80 with-chip:backdrop-blur-xs', className)}
    >
      <div className="squircle-lg flex size-full flex-col items-center justify-center gap-2 border-2 border-dashed border-primary text-center">
        <Paperclip strokeWidth={1.75} className="size-6 text-primary" />
        <p className="max-w-80 text-base font-medium">{label}</p>
        {hint && <p className="max-w-80 text-xs text-muted-foreground">{hint}</p>}
      </div>
    </div>
  );
}
