import { wholeDays } from '@orvelle/wealth/calendar.ts';

export type Clock = ReturnType<typeof createClock>;

/** The time of the books. It runs on from wherever it is set. Sessions and sign-in codes keep real time. */
export function createClock(start?: Date | string) {
  let aheadMs = 0;
  const followers = new Set<() => unknown>();
  const now = () => new Date(Date.now() + aheadMs);
  /** Sets this clock, and returns once those that follow it have done the same. */
  async function set(moment: Date | string) {
    aheadMs = new Date(moment).getTime() - Date.now();
    await Promise.all([...followers].map((follow) => follow()));
  }

  if (start) void set(start);
  const today = () => now().toISOString().slice(0, 10);
  return {
    now,
    /** The day in UTC, as "YYYY-MM-DD". */
    today,
    /**
     * The day on a person's own calendar, as their device has told it. No time zone is more than a day off, so
     * a device that tells another day has a wrong clock. Then, and where nothing was told, the day in UTC holds.
     */
    localToday(told: string | undefined) {
      return told && Math.abs(wholeDays(today(), told)) <= 1 ? told : today();
    },
    set,
    /** How far this clock is ahead of the device's. */
    aheadMs: () => aheadMs,
    /** Runs `follow` each time this clock is set. Returns the function that ends that. */
    onDidSet(follow: () => unknown) {
      followers.add(follow);
      return () => void followers.delete(follow);
    },
  };
}
