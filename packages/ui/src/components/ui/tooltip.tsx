import { Tooltip as TooltipPrimitive } from '@base-ui/react/tooltip';
import { cx } from '../../lib/cx.ts';
import type { StyledProps } from '../../lib/styled-props.ts';
import { type Placement, POPUP_MOTION_CLASS } from './popup.ts';

export function TooltipProvider({ delay = 0, ...props }: TooltipPrimitive.Provider.Props) {
  return <TooltipPrimitive.Provider data-slot="tooltip-provider" delay={delay} {...props} />;
}

export function Tooltip(props: TooltipPrimitive.Root.Props) {
  return <TooltipPrimitive.Root data-slot="tooltip" {...props} />;
}

export function TooltipTrigger(props: StyledProps<typeof TooltipPrimitive.Trigger>) {
  return <TooltipPrimitive.Trigger data-slot="tooltip-trigger" {...props} />;
}

export type TooltipContentProps = StyledProps<typeof TooltipPrimitive.Popup> & Placement;

export function TooltipContent({
  side = 'top',
  sideOffset = 4,
  align = 'center',
  alignOffset = 0,
  className,
  children,
  ...props
}: TooltipContentProps) {
  return (
    <TooltipPrimitive.Portal>
      <TooltipPrimitive.Positioner {...{ side, sideOffset, align, alignOffset }} className="isolate z-50">
        <TooltipPrimitive.Popup
          role="tooltip"
          data-slot="tooltip-content"
          {...props}
          className={cx(
            'relative z-50 w-fit max-w-[min(20rem,var(--available-width))] origin-(--transform-origin) rounded-md px-2.5 py-1.5',
            'bg-foreground text-xs font-medium text-pretty text-background',
            POPUP_MOTION_CLASS,
            className,
          )}
        >
          {children}
          <TooltipPrimitive.Arrow
            className={cx(
              'size-2 rotate-45 bg-inherit data-[side=bottom]:-top-0.5 data-[side=top]:-bottom-0.5',
              'data-[side=left]:-right-0.5 data-[side=right]:-left-0.5',
              'data-[side=inline-end]:-start-0.5 data-[side=inline-start]:-end-0.5',
            )}
          />
        </TooltipPrimitive.Popup>
      </TooltipPrimitive.Positioner>
    </TooltipPrimitive.Portal>
  );
}
