/** The event by which the host tells a page how many milliseconds its clock is ahead of the device's. */
export const CLOCK_MOVED = 'standin:clock-moved';

/**
 * Lets a test choose the page's day and hour. Time goes on from there, and timers never notice. Where no test
 * does so, the page keeps the browser's own `Date`.
 */
export function followClock() {
  const own = Date;
  let aheadMs = 0;
  const now = () => own.now() + aheadMs;
  // Only `new Date()`, `Date()` and `Date.now()` differ. What they return are the browser's own dates.
  const moved = new Proxy(own, {
    apply: () => new own(now()).toString(),
    construct: (_, args, made) => Reflect.construct(own, args.length > 0 ? args : [now()], made),
    get: (_, name) => (name === 'now' ? now : Reflect.get(own, name)),
  });
  document.addEventListener(CLOCK_MOVED, (event) => {
    aheadMs = (event as CustomEvent<number>).detail;
    globalThis.Date = moved;
  });
}
