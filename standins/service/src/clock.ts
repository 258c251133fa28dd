export type Clock = ReturnType<typeof createClock>;

/** The time of the books. It runs on from wherever it is set. Sessions and sign-in codes keep real time. */
export function createClock(start?: Date | string) {
  let aheadMs = 0;
  const now = () => new Date(Date.now() + aheadMs);
  function set(moment: Date | string) {
    aheadMs = new Date(moment).getTime() - Date.now();
  }

  if (start) set(start);
  return {
    now,
    /** The day in UTC, as "YYYY-MM-DD". */
    today: () => now().toISOString().slice(0, 10),
    set,
  };
}
