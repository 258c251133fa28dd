export const prefersStillness = () => matchMedia('(prefers-reduced-motion: reduce)').matches;

/** Brings an element to the top of the view. No style sheet can stop a script's smooth scrolling. */
export const glideTo = (element: Element | null) =>
  element?.scrollIntoView({ behavior: prefersStillness() ? 'instant' : 'smooth', block: 'start' });
