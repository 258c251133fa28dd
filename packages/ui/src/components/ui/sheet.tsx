import { Dialog as SheetPrimitive } from '@base-ui/react/dialog';
import { cva } from 'class-variance-authority';
import type { ComponentProps } from 'react';
import { cx } from '../../lib/cx.ts';
import type { StyledProps } from '../../lib/styled-props.ts';
import { CornerCloseButton, DIALOG_OVERLAY_CLASS, Dialog } from './dialog.tsx';

export function Sheet(props: SheetPrimitive.Root.Props) {
  return <Dialog data-slot="sheet" {...props} />;
}

function SheetPortal(props: SheetPrimitive.Portal.Props) {
  return <SheetPrimitive.Portal data-slot="sheet-portal" {...props} />;
}

function SheetOverlay({ className, ...props }: StyledProps<typeof SheetPrimitive.Backdrop>) {
  return (
    <SheetPrimitive.Backdrop
      data-slot="sheet-overlay"
      {...props}
      className={cx(
        'fixed inset-0 isolate z-50 transition-opacity duration-150 offstage:opacity-0',
        DIALOG_OVERLAY_CLASS,
        className,
      )}
    />
  );
}

const sheetVariants = cva(
  [
    'fixed isolate z-50 flex max-h-[calc(100%-var(--window-title-bar-height))] flex-col gap-4 overflow-y-auto',
    'bg-popover text-sm text-popover-foreground shadow-dialog outline-none',
    'transition-[opacity,translate] duration-200 ease-in-out offstage:opacity-0',
  ],
  {
    variants: {
      side: {
        top: 'inset-x-0 top-(--window-title-bar-height) border-b offstage:-translate-y-10',
        bottom: 'inset-x-0 bottom-0 border-t offstage:translate-y-10',
        left: 'bottom-0 left-0 h-full w-3/4 max-w-sm border-r offstage:-translate-x-10',
        right: 'right-0 bottom-0 h-full w-3/4 max-w-sm border-l offstage:translate-x-10',
      },
    },
  },
);

type SheetContentProps = StyledProps<typeof SheetPrimitive.Popup> & {
  side?: 'top' | 'bottom' | 'left' | 'right';
  showCloseButton?: boolean;
};

export function SheetContent({
  side = 'right',
  showCloseButton = true,
  className,
  children,
  ...props
}: SheetContentProps) {
  return (
    <SheetPortal>
      <SheetOverlay />
      <SheetPrimitive.Popup
        data-slot="sheet-content"
        data-side={side}
        {...props}
        className={cx(sheetVariants({ side }), showCloseButton && '[--close-button-room:2.5rem]', className)}
      >
        {children}
        {showCloseButton && <CornerCloseButton data-slot="sheet-close" />}
      </SheetPrimitive.Popup>
    </SheetPortal>
  );
}

export function SheetHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div data-slot="sheet-header" {...props} className={cx('flex flex-col gap-1.5 p-4', className)} />;
}

export function SheetTitle({ className, ...props }: StyledProps<typeof SheetPrimitive.Title>) {
  return (
    <SheetPrimitive.Title
      data-slot="sheet-title"
      {...props}
      className={cx(
        'pt-1 pr-(--close-button-room) text-lg font-medium wrap-break-word text-foreground',
        className,
      )}
    />
  );
}

export function SheetDescription({ className, ...props }: StyledProps<typeof SheetPrimitive.Description>) {
  return (
    <SheetPrimitive.Description
      data-slot="sheet-description"
      {...props}
      className={cx('text-sm text-pretty text-muted-foreground', className)}
    />
  );
}
