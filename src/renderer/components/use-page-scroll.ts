import { prefersStillness } from '@orvelle/ui/lib/motion.ts';
import { type RefObject, useEffect, useLayoutEffect } from 'react';

const ARROW_STEP_PX = 40;
/** A part of what was in view stays there, so that the reader finds their line again. */
const PAGE_STEP = 0.875;

/** How far each key scrolls a view of this height: as far as Chromium does. */
const STEPS: Partial<Record<string, (height: number) => number>> = {
  ArrowDown: () => ARROW_STEP_PX,
  ArrowUp: () => -ARROW_STEP_PX,
  PageDown: (height) => height * PAGE_STEP,
  PageUp: (height) => -height * PAGE_STEP,
  ' ': (height) => height * PAGE_STEP,
  Home: () => Number.NEGATIVE_INFINITY,
  End: () => Number.POSITIVE_INFINITY,
};

/** The parts of the frame around the page: the sidebar, and the buttons that bring it and the side panel back. */
const FRAME = '[data-slot=sidebar], [data-slot=sidebar-trigger], [data-slot=panel-trigger]';

type Area = RefObject<HTMLElement | null>;

const viewOf = (area: Area) =>
  area.current?.querySelector<HTMLElement>('[data-slot=scroll-area-viewport]') ?? null;

/** Each page starts at its top, and the keys scroll it wherever the focus is. */
export function usePageScroll(area: Area, path: string) {
  useLayoutEffect(() => {
    viewOf(area)?.scrollTo(0, 0);
  }, [area, path]);
  useScrollKeys(area);
}

/**
 * With the focus outside the page, as after the start or a click in the sidebar, the browser would scroll the
 * window, which has nothing to scroll.
 */
function useScrollKeys(area: Area) {
  useEffect(() => {
    // Where the scrolling that is under way will end. A second press goes on from there.
    let goal: number | null = null;
    const forgetGoal = () => {
      goal = null;
    };

    function scroll(event: KeyboardEvent) {
      const view = viewOf(area);
      const step = STEPS[event.key];
      if (!view || !step || event.defaultPrevented || event.ctrlKey || event.altKey || event.metaKey) return;
      const end = view.scrollHeight - view.clientHeight;
      if (end <= 0 || !isLeftToPage(event, view)) return;

      event.preventDefault();
      const by = step(view.clientHeight) * (event.key === ' ' && event.shiftKey ? -1 : 1);
      goal = Math.min(end, Math.max(0, (goal ?? view.scrollTop) + by));
      view.scrollTo({ top: goal, behavior: event.repeat || prefersStillness() ? 'instant' : 'smooth' });
    }

    window.addEventListener('keydown', scroll);
    window.addEventListener('scrollend', forgetGoal, true);
    return () => {
      window.removeEventListener('keydown', scroll);
      window.removeEventListener('scrollend', forgetGoal, true);
    };
  }, [area]);
}

/** Whether the focus is nowhere, or on a control of the frame around the page that has no use for the key. */
function isLeftToPage({ key, target }: KeyboardEvent, page: HTMLElement) {
  if (target === document.body) return true;
  if (!(target instanceof Element) || page.contains(target)) return false;
  // In a narrow window the sidebar is a dialog over the page, and may have to scroll itself.
  if (target.closest('[role=dialog]') || (key === ' ' && target.closest('button'))) return false;
  return target.closest(FRAME) !== null;
}
