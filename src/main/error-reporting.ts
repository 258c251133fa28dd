import { config } from '@orvelle/config/app-config.ts';
import { hasDesktopGap, missingDesktopSdk } from '@orvelle/observability/desktop-gap.ts';
import { createProviderGapAnnouncer } from '@orvelle/observability/provider-gap.ts';
import { setReportingLogger } from '@orvelle/observability/reporting-logger.ts';
import { log } from './log.ts';

// The log on disk is the only trace that an installed application leaves.
setReportingLogger((...line) => log.error(...line));

const announceMissingDesktopSdk = createProviderGapAnnouncer(
  missingDesktopSdk('in the desktop main process'),
);

async function initDesktopMainReporting() {
  if (hasDesktopGap(config.observability)) announceMissingDesktopSdk('posthog');
}

/** Never rejects: reporting must not cost the start. */
export async function initMainErrorReporting() {
  try {
    await initDesktopMainReporting();
  } catch (error) {
    log.error('[observability] failed to start error reporting in the main process', error);
  }
}
