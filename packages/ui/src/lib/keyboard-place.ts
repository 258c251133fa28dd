// A button such as "Remove" or "Undo this" often takes its own row off the page, and the focus with it. The keyboard
// would then start again from the top of the window. So for the whole page, the focus goes to the row beside the one
// that is gone, or stays in the row if only its button has gone.

const ROWS = 'li, tr';
const CARDS = 'section, [role=region], [data-slot=card]';
const PAGES = 'main, [role=main], body';
const FLOATING = '[role=dialog], [role=alertdialog], [role=menu], [role=listbox], [data-sonner-toast]';
const FOCUSABLE = 'a[href], button:not(:disabled), input:not(:disabled), [tabindex="0"]';

interface Place {
  control: HTMLElement;
  /** The dialog around it. Once that has closed, it gives the focus back by itself. */
  floating: Element | null;
  words: string | null;
  /** Where the focus may go: to a row of the same card, or else to the card itself or the nearest one. */
  neighbours: HTMLElement[][];
}

let place: Place | null = null;

/** An element itself, what follows it, and then what stands before it. */
function around(element: HTMLElement, all: Iterable<Element>) {
  const elements = [...all].filter((each) => each instanceof HTMLElement);
  const at = elements.indexOf(element);
  return [...elements.slice(at), ...elements.slice(0, at).reverse()];
}

function notePress({ target }: MouseEvent) {
  const control = target instanceof Element ? target.closest<HTMLElement>('button') : null;
  const row = control?.closest<HTMLElement>(ROWS) ?? null;
  const floating = control?.closest(FLOATING) ?? null;
  // A menu or a dialog was opened from a row, and the keyboard's place is still there.
  if (floating && (row === null || row === floating || !floating.contains(row))) return;
  stopWatching();
  // A row's menu knows by itself where the focus goes.
  if (!control || !row || control.ariaHasPopup === 'menu') return;
  const card = row.closest<HTMLElement>(CARDS);
  const neighbours = [around(row, (card ?? document).querySelectorAll(ROWS))];
  // A card may be gone with its last row, and stand alone in its column.
  for (let box = card; box?.parentElement && !box.matches(PAGES); box = box.parentElement)
    neighbours.push(around(box, box.parentElement.children));
  place = { control, floating, words: control.textContent, neighbours };
  changes.observe(document.body, { childList: true, subtree: true });
}

function stopWatching() {
  place = null;
  changes.disconnect();
}

/** Whoever moves on to another control has a new place. */
function noteFocus({ target }: FocusEvent) {
  if (place && target !== place.control && target instanceof Element && !target.closest(FLOATING))
    stopWatching();
}

/**
 * Never the same button of another row, since a second Enter would press it unread. Where the rows have no other
 * button, the row itself takes the focus.
 */
function nextFocus(words: string | null, neighbours: HTMLElement[]) {
  for (const neighbour of neighbours) {
    const controls = neighbour.isConnected ? [...neighbour.querySelectorAll<HTMLElement>(FOCUSABLE)] : [];
    if (controls.length === 0) continue;
    const other = controls.find((each) => each.textContent !== words);
    if (!other) neighbour.tabIndex = -1;
    return other ?? neighbour;
  }
}

function restorePlace() {
  if (!place || place.control.isConnected) return;
  if (place.floating && (!place.floating.isConnected || place.floating.matches('[data-closed]')))
    return stopWatching();
  const focused = document.activeElement;
  // A dialog that is closing still has the focus, and would give it back to the button that is gone.
  if (focused && focused !== document.body && !focused.closest('[data-closed]')) return;
  for (const neighbours of place.neighbours) {
    const next = nextFocus(place.words, neighbours);
    if (!next) continue;
    stopWatching();
    return next.focus({ preventScroll: true });
  }
}

const changes = new MutationObserver(restorePlace);

/** Called once for a page. */
export function keepKeyboardPlace() {
  window.addEventListener('click', notePress, { capture: true });
  window.addEventListener('focusin', noteFocus, { capture: true });
}
