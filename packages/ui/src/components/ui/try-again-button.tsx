import { Button, type ButtonProps } from './button.tsx';
import { takeLostFocus } from './page.tsx';

/** Reads again what could not be read. It goes once that has worked, and the focus then goes to the title there. */
export const TryAgainButton = (props: ButtonProps) => <Button ref={leaveFocusToTitle} {...props} />;

/** The title to which the last button has left the focus. */
let heir: HTMLElement | undefined;

function leaveFocusToTitle(button: HTMLElement | null) {
  // Some lists hide the button while they are read. If that fails again, the next button takes the focus back.
  if (heir && heir === document.activeElement) button?.focus({ preventScroll: true });
  heir = undefined;
  return () => {
    if (!button || button !== document.activeElement) return;
    const page = button.closest('main, aside, [role=dialog]') ?? document.body;
    const place = new Range();
    place.setStartBefore(button);
    // The button is only about to go. A moment later, the range begins at what has taken its place.
    queueMicrotask(() => {
      if (!page.isConnected) return;
      const loaded = place.startContainer.childNodes[place.startOffset];
      const titles = [...page.querySelectorAll<HTMLElement>('h1, h2, h3, [role=heading]')];
      const own = titles.find((title) => loaded?.contains(title));
      const above = titles.findLast((title) => place.comparePoint(title, 0) < 0);
      heir = own ?? above ?? titles[0];
      takeLostFocus(heir ?? null);
    });
  };
}
