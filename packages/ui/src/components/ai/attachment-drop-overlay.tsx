import { Paperclip } from 'lucide-react';
import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';

type AttachmentDropOverlayProps = ComponentProps<'div'> & { label: string; hint?: string };

/** The frame over a surface during a file drag. Its place is the caller's; the drag passes through it. */
export function AttachmentDropOverlay({ label, hint, className, ...props }: AttachmentDropOverlayProps) {
  return (
    <div
      aria-hidden
      {...props}
      className={cx(
        'squircle-lg pointer-events-none flex flex-col items-center justify-center gap-2 text-center',
        'border-2 border-dashed border-primary bg-background/80 backdrop-blur-xs',
        className,
      )}
    >
      <Paperclip strokeWidth={1.75} className="size-6 text-primary" />
      <p className="max-w-80 text-base font-medium">{label}</p>
      {hint && <p className="max-w-80 text-xs text-muted-foreground">{hint}</p>}
    </div>
  );
}
