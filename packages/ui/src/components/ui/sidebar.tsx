import { Menu } from 'lucide-react';
import type { ComponentProps, CSSProperties } from 'react';
import { cx } from '../../lib/cx.ts';
import { Button, type ButtonProps } from './button.tsx';
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from './sheet.tsx';
import { SIDEBAR_WIDTH_MOBILE, useSidebar } from './sidebar-provider.tsx';

interface SidebarProps extends ComponentProps<'div'> {
  side?: 'left' | 'right';
  variant?: 'sidebar' | 'floating' | 'inset';
  /** What is left of the sidebar when it is collapsed: nothing, its icons, or all of it. */
  collapsible?: 'offcanvas' | 'icon' | 'none';
}

const SURFACE_CLASS = 'flex flex-col bg-sidebar text-sidebar-foreground';

export function Sidebar({
  side = 'left',
  variant = 'sidebar',
  collapsible = 'offcanvas',
  dir,
  className,
  ...props
}: SidebarProps) {
  const { isMobile } = useSidebar();
  if (collapsible === 'none') {
    return (
      <div
        data-slot="sidebar"
        {...props}
        className={cx(SURFACE_CLASS, 'h-full w-(--sidebar-width)', className)}
      />
    );
  }
  if (isMobile) return <MobileSidebar side={side} dir={dir} {...props} />;
  return <DesktopSidebar {...{ side, variant, collapsible, className }} {...props} />;
}

function MobileSidebar({ side, dir, children, ...props }: SidebarProps) {
  const { openMobile, setOpenMobile } = useSidebar();
  return (
    <Sheet open={openMobile} onOpenChange={(open) => setOpenMobile(open)} {...props}>
      <SheetContent
        data-slot="sidebar"
        data-sidebar="sidebar"
        data-mobile="true"
        side={side}
        dir={dir}
        showCloseButton={false}
        style={{ '--sidebar-width': SIDEBAR_WIDTH_MOBILE } as CSSProperties}
        className={cx(SURFACE_CLASS, 'w-(--sidebar-width) max-w-full gap-0')}
      >
        <SheetHeader className="sr-only">
          <SheetTitle>Sidebar</SheetTitle>
          <SheetDescription>Displays the mobile sidebar.</SheetDescription>
        </SheetHeader>
        {/* In a low window the whole sheet scrolls: header and footer would leave the entries no room. */}
        <div className="flex min-h-full w-full shrink-0 flex-col">{children}</div>
      </SheetContent>
    </Sheet>
  );
}

const RAIL_WIDTHS = {
  sidebar: { gap: 'rail:w-(--sidebar-width-icon)', container: 'rail:w-(--sidebar-width-icon)' },
  floating: {
    gap: 'rail:w-[calc(var(--sidebar-width-icon)+1rem)]',
    container: 'rail:w-[calc(var(--sidebar-width-icon)+1rem+2px)]',
  },
  inset: {
    gap: 'rail:w-[calc(var(--sidebar-width-icon)+1rem)]',
    container: 'rail:w-[calc(var(--sidebar-width-icon)+1rem)]',
  },
};

/** The sidebar is fixed to the window. A gap of the same width keeps its place in the page's flow. */
function DesktopSidebar({
  side,
  variant = 'sidebar',
  collapsible,
  className,
  children,
  ...props
}: SidebarProps) {
  const { state } = useSidebar();
  const collapsedTo = state === 'collapsed' ? collapsible : '';
  const isAway = collapsedTo === 'offcanvas';
  return (
    <div
      data-slot="sidebar"
      data-state={state}
      data-collapsible={collapsedTo}
      data-variant={variant}
      data-side={side}
      className="group peer shrink-0"
    >
      <div
        data-slot="sidebar-gap"
        className={cx(
          'transition-[width] duration-200 ease-linear',
          isAway ? 'w-0' : 'w-(--sidebar-width)',
          RAIL_WIDTHS[variant].gap,
        )}
      />
      <div
        data-slot="sidebar-container"
        data-side={side}
        // Entries that are out of sight must not take the focus.
        inert={isAway}
        {...props}
        className={cx(
          'fixed top-(--window-title-bar-height) bottom-0 z-10 flex w-(--sidebar-width) border-sidebar-border',
          'transition-[left,right,width] duration-200 ease-linear',
          RAIL_WIDTHS[variant].container,
          side === 'left' && (isAway ? '-left-(--sidebar-width)' : 'left-0'),
          side === 'right' && (isAway ? '-right-(--sidebar-width)' : 'right-0'),
          variant !== 'sidebar' ? 'p-2' : side === 'left' ? 'border-r' : 'border-l',
          className,
        )}
      >
        <div
          data-slot="sidebar-inner"
          data-sidebar="sidebar"
          className={cx(SURFACE_CLASS, 'size-full', variant === 'floating' && 'squircle-lg shadow-quiet')}
        >
          {children}
        </div>
      </div>
    </div>
  );
}

export function SidebarTrigger({ onClick, className, ...props }: ButtonProps) {
  const { toggleSidebar, isMobile, openMobile, open } = useSidebar();
  return (
    <Button
      data-slot="sidebar-trigger"
      data-sidebar="trigger"
      variant="ghost"
      size="icon"
      aria-expanded={isMobile ? openMobile : open}
      {...props}
      className={cx('size-7 rail:size-8', className)}
      onClick={(event) => {
        onClick?.(event);
        toggleSidebar();
      }}
    >
      <Menu />
      <span className="sr-only">Toggle Sidebar</span>
    </Button>
  );
}

/** The main region. Beside an inset sidebar it becomes a card. */
export function SidebarInset({ className, ...props }: ComponentProps<'main'>) {
  return (
    <main
      data-slot="sidebar-inset"
      {...props}
      className={cx(
        'relative flex min-w-0 flex-1 flex-col bg-background',
        'peer-data-[variant=inset]:squircle-lg peer-data-[variant=inset]:m-2 peer-data-[variant=inset]:shadow-quiet',
        'peer-[[data-variant=inset][data-side=left]:not([data-collapsible=offcanvas])]:ml-0',
        'peer-[[data-variant=inset][data-side=right]:not([data-collapsible=offcanvas])]:mr-0',
        className,
      )}
    />
  );
}
