import { config } from '@orvelle/config/app-config.ts';
import { app } from 'electron';
import { receive } from '../bridge/handle.ts';
import { type AnalyticsCredentials, createAnalyticsForwarder } from './analytics-forwarder.ts';
import { loadPosthog } from './load-posthog.ts';

function analyticsCredentials(): AnalyticsCredentials | null {
  const { posthog } = config.analytics;
  return posthog?.publicKey ? { apiKey: posthog.publicKey, host: posthog.host } : null;
}

/** The page may reach no outside origin, so the host sends its events for it. */
export function registerAnalyticsIpc() {
  const forwarder = createAnalyticsForwarder(analyticsCredentials(), loadPosthog, app.getVersion());
  receive('analytics:send', forwarder.handle);
  app.on('before-quit', () => void forwarder.shutdown());
}
