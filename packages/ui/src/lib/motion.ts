export const prefersStillness = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** Brings an element to the top of the view. No style sheet can stop a script's smooth scrolling. */
export const glideTo = (element: Element | null) =>
  element?.scrollIntoView({ behavior: prefersStillness() ? 'instant' : 'smooth', block: 'start' });

/** A ref for what must be in sight as it appears. It scrolls no further than it has to. */
export const bringIntoView = (element: Element | null) => void element?.scrollIntoView({ block: 'nearest' });
