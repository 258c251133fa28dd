import { type FocusEvent, useEffectEvent, useLayoutEffect, useRef } from 'react';

/**
 * Whether a blur means that the person has left the field. A look into another window blurs it too, perhaps in
 * mid-word, but it stays the active element and has the caret again when the window returns.
 */
export const isFieldLeft = ({ target }: FocusEvent) => document.activeElement !== target;

/**
 * For a field whose text counts once it is left. It is also left when it goes with its page, or with the whole window.
 * React tells of no blur then, see https://github.com/react/react/issues/12363.
 */
export function useLeaving(onLeft: () => void) {
  const ref = useRef<HTMLInputElement>(null);
  const onGone = useEffectEvent(() => {
    if (document.activeElement === ref.current) onLeft();
  });

  useLayoutEffect(() => {
    const leave = () => onGone();
    window.addEventListener('beforeunload', leave);
    return () => {
      window.removeEventListener('beforeunload', leave);
      leave();
    };
  }, []);

  return { ref, onBlur: (event: FocusEvent) => isFieldLeft(event) && onLeft() };
}
