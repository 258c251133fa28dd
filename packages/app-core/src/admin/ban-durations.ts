const DAY_SECONDS = 86_400;

/** In the order they are offered. A ban without `seconds` is sent without an expiry. */
export const BAN_DURATIONS = [
  { value: 'permanent', seconds: undefined, labelKey: 'screens.admin.ban_user.permanent' },
  { value: '1d', seconds: DAY_SECONDS, labelKey: 'screens.admin.ban_user.1_day' },
  { value: '7d', seconds: 7 * DAY_SECONDS, labelKey: 'screens.admin.ban_user.7_days' },
  { value: '30d', seconds: 30 * DAY_SECONDS, labelKey: 'screens.admin.ban_user.30_days' },
  { value: '90d', seconds: 90 * DAY_SECONDS, labelKey: 'screens.admin.ban_user.90_days' },
] as const;

export type BanDuration = (typeof BAN_DURATIONS)[number]['value'];

export const DEFAULT_BAN_DURATION: BanDuration = 'permanent';
