import type { AnalyticsClient, AnalyticsCredentials } from './analytics-forwarder.ts';

export async function loadPosthog({ apiKey, host }: AnalyticsCredentials): Promise<AnalyticsClient> {
  const { PostHog } = await import('posthog-node');
  // The library is made for servers, whose address says nothing about the person; ours is the person's own.
  return new PostHog(apiKey, { host, flushAt: 10, flushInterval: 5_000, disableGeoip: false });
}
