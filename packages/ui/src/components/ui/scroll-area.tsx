import { ScrollArea as ScrollAreaPrimitive } from '@base-ui/react/scroll-area';
import type { FocusEvent } from 'react';
import { cx } from '../../lib/cx.ts';
import type { StyledProps } from '../../lib/styled-props.ts';

export type ScrollAreaProps = StyledProps<typeof ScrollAreaPrimitive.Root>;

export function ScrollArea({ className, children, ...props }: ScrollAreaProps) {
  return (
    <ScrollAreaPrimitive.Root
      data-slot="scroll-area"
      {...props}
      className={cx('relative min-h-0', className)}
    >
      <ScrollAreaPrimitive.Viewport
        data-slot="scroll-area-viewport"
        // It takes the keyboard. Without a role, Chromium would name it after all that it holds, and Orca read that out
        // as one line, with figures from before the last change.
        role="group"
        onFocus={noteArrival}
        // `relative` keeps hidden texts for screen readers inside. Without it, one far down would make
        // the whole window scroll.
        className="relative size-full max-h-[inherit] rounded-[inherit] outline-none data-reached-by-key:focus-ring data-reached-by-key:focus-visible:-outline-offset-3"
      >
        {/* By default this fits its widest child, and one long line would widen the whole page. */}
        <ScrollAreaPrimitive.Content
          data-slot="scroll-area-content"
          className="flex min-h-full flex-col"
          style={{ minWidth: '100%' }}
        >
          {children}
        </ScrollAreaPrimitive.Content>
      </ScrollAreaPrimitive.Viewport>
      <ScrollBar />
      <ScrollAreaPrimitive.Corner />
    </ScrollAreaPrimitive.Root>
  );
}

/**
 * A click on an empty place leaves the focus here too, and the browser would draw a ring around the whole region
 * at the next key. Only somebody who came by keyboard needs one. A dialog that closes at a key gives the focus back
 * as if by keyboard, but from no other element, and then the region looks as it did before.
 */
function noteArrival({ currentTarget: region, target, relatedTarget }: FocusEvent<HTMLElement>) {
  const isByKey = region.matches(':focus-visible');
  if (target === region && (relatedTarget || !isByKey))
    region.toggleAttribute('data-reached-by-key', isByKey);
}

function ScrollBar({
  orientation = 'vertical',
  className,
  ...props
}: StyledProps<typeof ScrollAreaPrimitive.Scrollbar>) {
  return (
    <ScrollAreaPrimitive.Scrollbar
      data-slot="scroll-area-scrollbar"
      data-orientation={orientation}
      orientation={orientation}
      {...props}
      className={cx(
        // When the content or the window changes its size, the thumb keeps its old length for a frame. Not clipped, it
        // could stick out below the window, which would then show a second scrollbar and push the whole page aside.
        'flex touch-none overflow-clip border-transparent p-px select-none',
        orientation === 'vertical' ? 'h-full w-2.5 border-l' : 'h-2.5 flex-col border-t',
        className,
      )}
    >
      <ScrollAreaPrimitive.Thumb
        data-slot="scroll-area-thumb"
        className="relative flex-1 rounded-full bg-muted-foreground/40"
      />
    </ScrollAreaPrimitive.Scrollbar>
  );
}

/** The scroll area of the application's main regions, so that a change to all of them has one place. */
export function AppScrollArea(props: ScrollAreaProps) {
  return <ScrollArea {...props} />;
}
