import { config } from '@orvelle/config/app-config.ts';

const DEFAULT_CHAR_LIMIT = 100;

export const notificationsEnabled = config.notifications.enabled === true;

const settings = notificationsEnabled ? config.notifications : undefined;

export const notificationsPollIntervalMs = settings?.pollIntervalMs ?? 30_000;
export const notificationsFetchCooldownMs = settings?.fetchCooldownMs ?? 10_000;
export const notificationCharLimit = () => settings?.dropdownCharLimit ?? DEFAULT_CHAR_LIMIT;

export const NOTIFICATIONS_PAGE_LIMIT = 20;
