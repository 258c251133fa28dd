import { publishDataRefresh } from '@orvelle/app-core/data-refresh/data-refresh.ts';
import { utcToday } from '@orvelle/app-core/wealth/today.ts';
import { localToday } from '@orvelle/wealth/calendar.ts';
import { useEffect } from 'react';

const CHECK_INTERVAL_MS = 30_000;

/** The books count in days of UTC, spending in this device's own. */
const today = () => `${utcToday()} ${localToday()}`;

/**
 * Reads the books again when a new day begins. Their figures are those of a day, and nobody tells a window
 * that stays open overnight.
 */
export function useDailyRefresh() {
  useEffect(() => {
    let day = today();
    const timer = setInterval(() => {
      if (today() === day) return;
      day = today();
      publishDataRefresh(['wealth']);
    }, CHECK_INTERVAL_MS);
    return () => clearInterval(timer);
  }, []);
}
