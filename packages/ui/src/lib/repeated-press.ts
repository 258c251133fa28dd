// A double click and a held key are one press. Their rest would fall on whatever has moved into the
// first one's place: the next row, a dialog that has just opened, the button that opened it.

let lastClick: MouseEvent | null = null;
function noteClick(click: MouseEvent) {
  // A switch or a checkbox passes its click on as one of its own making, which counts no presses.
  if (!lastClick?.currentTarget) lastClick = click;
}
globalThis.document?.addEventListener('click', noteClick, { capture: true });

/** Whether the second click of a double click, or a later one, is being handled right now. */
export const isRepeatedClick = () => Boolean(lastClick?.currentTarget && lastClick.detail > 1);

/** For a button that may have taken another's place: the rest of a double click was not meant for it. */
export const onFirstClick = (press: () => unknown) => () => void (isRepeatedClick() || press());

function dropHeldEnter(event: KeyboardEvent) {
  const { target } = event;
  const takesLines =
    target instanceof HTMLElement && (target.matches('textarea') || target.isContentEditable);
  if (event.key !== 'Enter' || !event.repeat || takesLines) return;
  event.preventDefault();
  event.stopPropagation();
}

let pressedButton: Element | null = null;

/** Where the button has gone from under the pointer, the second press neither takes the focus nor selects text. */
function dropStrayPress(event: MouseEvent) {
  const button = event.target instanceof Element ? event.target.closest('button') : null;
  if (event.detail <= 1) pressedButton = button;
  else if (pressedButton && button !== pressedButton) event.preventDefault();
}

/** Called once for a page. */
export function ignoreRepeatedPresses() {
  window.addEventListener('keydown', dropHeldEnter, { capture: true });
  window.addEventListener('mousedown', dropStrayPress, { capture: true });
}
