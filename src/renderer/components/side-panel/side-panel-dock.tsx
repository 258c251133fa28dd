import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { routes } from '@orvelle/config/routes.ts';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { SidebarContext } from '@orvelle/ui/components/ui/sidebar-provider.tsx';
import {
  publishSupportWidgetOffset,
  resolveSupportWidgetOffset,
} from '@orvelle/ui/lib/support-widget-offset.ts';
import { useLocation, useNavigate } from '@tanstack/react-router';
import { PanelRight } from 'lucide-react';
import { type Ref, use, useEffect, useRef, useSyncExternalStore } from 'react';
import { flushSync } from 'react-dom';
import { isMacOs } from '../../lib/platform.ts';
import { SidePanel } from './side-panel.tsx';
import { useSidePanel, useSidePanelWidth } from './side-panel-context.ts';
import { MIN_PANEL_WIDTH } from './side-panel-state.ts';
import { type SidePanelDef, sidePanels } from './side-panels.ts';

/** The panel always leaves this much to the sidebar's rail and a part of the page. */
const RESERVED_CONTENT_WIDTH = 300;
/** What the open sidebar takes beyond its rail. */
const OPEN_SIDEBAR_WIDTH = 208;

/** Pages that show a tab of the panel at full size. The panel closes when one of them is opened. */
const PANEL_PAGES: readonly string[] = [routes.chat];

export function SidePanelDock({ panels = sidePanels }: { panels?: readonly SidePanelDef[] }) {
  const { open, setOpen } = useSidePanel();
  const sidebar = use(SidebarContext);
  const navigate = useNavigate();
  const isOnPanelPage = useLocation({ select: ({ pathname }) => PANEL_PAGES.includes(pathname) });
  const [chosenWidth, setChosenWidth] = useSidePanelWidth();
  const trigger = useRef<HTMLButtonElement>(null);
  const shownTab = useRef<HTMLButtonElement>(null);
  const viewportWidth = useSyncExternalStore(onResize, () => window.innerWidth);

  useEffect(() => {
    if (isOnPanelPage) setOpen(false);
  }, [isOnPanelPage, setOpen]);

  // The panel's button leaves with a scrolled page, unless it has the focus. It gives that up to the wheel,
  // since it would cover a row that the person wants to see.
  useEffect(() => {
    if (isMacOs()) return;
    const giveWay = () => trigger.current?.blur();
    window.addEventListener('wheel', giveWay, { passive: true });
    return () => window.removeEventListener('wheel', giveWay);
  }, []);

  const isEnabled = panels.length > 0;
  const isHidden = !open || isOnPanelPage;
  const reserved = RESERVED_CONTENT_WIDTH + (sidebar?.open && !sidebar.isMobile ? OPEN_SIDEBAR_WIDTH : 0);
  // A small window narrows the panel, but the chosen width is kept. So the panel grows back with the window.
  const width = Math.min(chosenWidth, Math.max(MIN_PANEL_WIDTH, viewportWidth - reserved));
  useSupportOffset(
    resolveSupportWidgetOffset({ visible: isEnabled && !isHidden, panelWidth: width, viewportWidth }),
  );

  if (!isEnabled) return null;

  // Each of the two buttons vanishes when it is pressed, so the focus goes to the next control.
  const openPanel = () => {
    if (isOnPanelPage) void navigate({ to: routes.dashboard });
    flushSync(() => setOpen(true));
    shownTab.current?.focus();
  };
  const closePanel = () => {
    flushSync(() => setOpen(false));
    trigger.current?.focus();
  };
  return (
    <>
      {isHidden && <PanelTrigger ref={trigger} onOpen={openPanel} />}
      <SidePanel
        panels={panels}
        hidden={isHidden}
        width={width}
        onWidthChange={setChosenWidth}
        onClose={closePanel}
        shownTabRef={shownTab}
      />
    </>
  );
}

function onResize(listener: () => void) {
  window.addEventListener('resize', listener);
  return () => window.removeEventListener('resize', listener);
}

function useSupportOffset(offsetPx: number) {
  useEffect(() => {
    publishSupportWidgetOffset(offsetPx);
    return () => publishSupportWidgetOffset(0);
  }, [offsetPx]);
}

/** On macOS the button stands in the title bar, and elsewhere it floats over the corner of the page. */
function PanelTrigger({ ref, onOpen }: { ref: Ref<HTMLButtonElement>; onOpen(): void }) {
  const t = useTranslations('agents');
  return (
    <Button
      ref={ref}
      data-slot="panel-trigger"
      data-floats-over-page={!isMacOs() || undefined}
      variant={isMacOs() ? 'ghost' : 'outline'}
      size="icon-sm"
      aria-label={t('panel_open')}
      onClick={() => onOpen()}
      className={
        isMacOs()
          ? 'fixed top-1 right-1.5 z-40 [-webkit-app-region:no-drag]'
          : 'scrolls-with-page absolute top-2.5 right-6 z-30 rounded-full dark:bg-card [corner-shape:round] max-md:top-1'
      }
    >
      <PanelRight />
    </Button>
  );
}
