import { useModalContext } from '@orvelle/app-core/modals/modal-context.ts';
import type { LucideIcon } from 'lucide-react';
import { type ComponentProps, type ReactNode, type RefObject, useId } from 'react';
import { Button } from '../../components/ui/button.tsx';
import type { OpenState } from '../../components/ui/form-dialog.tsx';
import {
  Sheet,
  SheetContent,
  SheetDescription,
  SheetHeader,
  SheetTitle,
} from '../../components/ui/sheet.tsx';
import { cx } from '../../lib/cx.ts';

interface DetailsSheetProps extends OpenState {
  title: string;
  description: string;
  /** Takes the focus in place of the first control. */
  initialFocus?: RefObject<HTMLElement | null>;
  children: ReactNode;
}

/** A sheet with the details of one thing. Its children are blocks, with a line between them. */
export function DetailsSheet(props: DetailsSheetProps) {
  const { open, onOpenChange, title, description, initialFocus, children } = props;
  // A dialog that opens over the sheet is no child of it. The sheet would take Escape and clicks that are
  // meant for the dialog as its own.
  const isCovered = useModalContext().state.name !== null;
  return (
    <Sheet open={open} onOpenChange={(next, event) => (isCovered ? event.cancel() : onOpenChange(next))}>
      <SheetContent initialFocus={initialFocus} className="w-full max-w-md gap-0">
        <SheetHeader className="px-6 pb-2">
          <SheetTitle>{title}</SheetTitle>
          <SheetDescription>{description}</SheetDescription>
        </SheetHeader>
        <div className="focus-ring min-h-0 grow divide-y overflow-y-auto px-6 focus-visible:-outline-offset-3 *:py-6 *:first:pt-3">
          {children}
        </div>
      </SheetContent>
    </Sheet>
  );
}

interface SheetSectionProps {
  title: string;
  isDestructive?: boolean;
  children: ReactNode;
}

export function SheetSection({ title, isDestructive, children }: SheetSectionProps) {
  const id = useId();
  return (
    <section aria-labelledby={id} className="flex flex-col gap-3">
      <h3 id={id} className={cx('text-base font-semibold', isDestructive && 'text-destructive')}>
        {title}
      </h3>
      {children}
    </section>
  );
}

export function Facts({ children }: { children: ReactNode }) {
  return <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-6 gap-y-2">{children}</dl>;
}

export function Fact({ label, children }: { label: string; children: ReactNode }) {
  return (
    <>
      <dt className="text-muted-foreground">{label}</dt>
      <dd className="figures text-right wrap-anywhere">{children}</dd>
    </>
  );
}

export function SheetButton({
  icon: Icon,
  children,
  ...props
}: ComponentProps<typeof Button> & { icon: LucideIcon }) {
  return (
    <Button variant="outline" className="w-full" {...props}>
      <Icon />
      {children}
    </Button>
  );
}
