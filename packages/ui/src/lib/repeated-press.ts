// A double click counts as one press, and so does a held Enter or Escape key. Their later clicks and key events
// would otherwise fall on whatever has taken the place of the first button or dialog: the next row, a dialog that
// has just opened, or what lies below the one that has closed.

import { isForRuns } from './stray-press.ts';

/** Up to half a second may lie between the clicks of a double click, but nobody means two things so fast. */
const DOUBLE_CLICK_MS = 250;

let lastClick: MouseEvent | null = null;
let isInRun = false;
function noteClick(click: MouseEvent) {
  // An event has a `currentTarget` only while it is being handled. A switch or a checkbox answers
  // a click by sending another one, whose `detail` counts no presses, so the first one is kept
  // until it has been handled.
  if (lastClick?.currentTarget) return;
  isInRun = isForRuns(click.target) && click.timeStamp - (lastClick?.timeStamp ?? 0) > DOUBLE_CLICK_MS;
  lastClick = click;
}
globalThis.document?.addEventListener('click', noteClick, { capture: true });

/** Whether the second click of a double click, or a later one, is being handled right now. */
export const isRepeatedClick = () => Boolean(lastClick?.currentTarget && lastClick.detail > 1 && !isInRun);

/** Whether a click of the mouse is being handled right now, and not one that a key has made. */
export const isMouseClick = () => Boolean(lastClick?.currentTarget && lastClick.detail > 0);

function dropHeldKey(event: KeyboardEvent) {
  const { target } = event;
  const takesLines =
    target instanceof HTMLElement && (target.matches('textarea') || target.isContentEditable);
  if (!(event.key === 'Enter' || event.key === 'Escape') || !event.repeat || takesLines) return;
  event.preventDefault();
  event.stopPropagation();
}

/** Called once for a page. */
export function ignoreRepeatedPresses() {
  window.addEventListener('keydown', dropHeldKey, { capture: true });
}
