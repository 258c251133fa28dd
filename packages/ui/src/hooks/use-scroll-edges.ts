import { type RefObject, useEffect, useState } from 'react';

/** Scroll positions are fractions on a scaled display: the last pixel counts as the end. */
const SLACK_PX = 1;

/** Whether a scrolling element hides rows beyond its upper and its lower edge. */
export function useScrollEdges(ref: RefObject<HTMLElement | null>) {
  const [moreAbove, setMoreAbove] = useState(false);
  const [moreBelow, setMoreBelow] = useState(false);

  useEffect(() => {
    const region = ref.current;
    if (!region) return;
    const measure = () => {
      setMoreAbove(region.scrollTop > SLACK_PX);
      setMoreBelow(region.scrollTop + region.clientHeight < region.scrollHeight - SLACK_PX);
    };
    measure();
    region.addEventListener('scroll', measure, { passive: true });
    const observer = typeof ResizeObserver === 'undefined' ? null : new ResizeObserver(measure);
    for (const element of [region, ...region.children]) observer?.observe(element);
    return () => {
      region.removeEventListener('scroll', measure);
      observer?.disconnect();
    };
  }, [ref]);

  return { moreAbove, moreBelow };
}
