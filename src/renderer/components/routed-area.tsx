import { isUnderPrefix } from '@orvelle/config/nav-active.ts';
import { AppScrollArea } from '@orvelle/ui/components/ui/scroll-area.tsx';
import { cx } from '@orvelle/ui/lib/cx.ts';
import { Outlet, useMatches } from '@tanstack/react-router';
import { useEffect, useRef, useState } from 'react';
import { SettingsShell } from './settings/settings-shell.tsx';
import { usePageScroll } from './use-page-scroll.ts';

/** A hidden window paints nothing, so after this time the screen is drawn anyway. */
const PAINT_PATIENCE_MS = 50;

/** Screens lay themselves out against this container, whose width the rail and the side panel change. */
export function RoutedArea() {
  // The path of the screen that is drawn, which trails the location while the next screen loads.
  const shownPath = useMatches({ select: (matches) => matches.at(-1)?.pathname ?? '/' });
  const area = useRef<HTMLDivElement>(null);
  const screen = useIsFramePainted() ? <Outlet /> : null;
  usePageScroll(area, shownPath);

  return (
    <AppScrollArea
      ref={area}
      aria-busy={screen ? undefined : true}
      className={cx(
        '@container/main min-w-0 flex-1 [&>[data-slot=scroll-area-viewport]]:[scroll-timeline:--page]',
        // The same colour as behind it, for the reason that the chat's `Conversation` gives: without a
        // background of its own, the page is painted anew at each step of scrolling.
        '[&>[data-slot=scroll-area-viewport]]:bg-background',
      )}
    >
      {/* The frame stands here and not in each screen, so that the menu keeps the focus between pages. */}
      {isUnderPrefix('/settings', shownPath) ? <SettingsShell>{screen}</SettingsShell> : screen}
    </AppScrollArea>
  );
}

/**
 * Whether the frame around the screens has been painted. The first screen takes just as long to build, and
 * waits until the frame is seen and its reads are on their way.
 */
function useIsFramePainted(): boolean {
  const [isPainted, setIsPainted] = useState(false);
  useEffect(() => {
    const done = () => setIsPainted(true);
    let timer = setTimeout(done, PAINT_PATIENCE_MS);
    const frame = requestAnimationFrame(() => {
      clearTimeout(timer);
      timer = setTimeout(done);
    });
    return () => {
      cancelAnimationFrame(frame);
      clearTimeout(timer);
    };
  }, []);
  return isPainted;
}
