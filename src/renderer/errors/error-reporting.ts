import { config } from '@orvelle/config/app-config.ts';
import { hasDesktopGap, missingDesktopSdk } from '@orvelle/observability/desktop-gap.ts';
import { createProviderGapAnnouncer } from '@orvelle/observability/provider-gap.ts';
import { logReportingFailure, logReportingGap } from '../lib/analytics/reporting-log.ts';

export const REPORTING_FAILED = '[observability] renderer error reporting failed';

export interface ReportContext {
  /** Never empty: an empty id would be recorded as a real, nameless person. */
  userId?: string;
  [detail: string]: unknown;
}

interface Reporter {
  captureException(error: unknown, context?: ReportContext): Promise<void>;
}

const announceMissingDesktopSdk = createProviderGapAnnouncer(
  missingDesktopSdk('in the desktop renderer'),
  logReportingGap,
);

const reportFailure = (error: unknown) => logReportingFailure(REPORTING_FAILED, error);

/** No provider can report from this page, which is said once. */
function resolveDesktopRendererOps(): Reporter[] {
  if (hasDesktopGap(config.observability)) announceMissingDesktopSdk('posthog');
  return [];
}

async function initDesktopRendererReporting() {
  resolveDesktopRendererOps();
}

/** Waits for nothing and never throws: the first paint does not depend on reporting. */
export function initRendererErrorReporting() {
  initDesktopRendererReporting().catch(reportFailure);
}

/** Never throws: its callers are already dealing with an error. */
export function captureRendererError(
  error: unknown,
  context?: ReportContext,
  resolveReporters = resolveDesktopRendererOps,
) {
  try {
    for (const reporter of resolveReporters()) reporter.captureException(error, context).catch(reportFailure);
  } catch (failure) {
    reportFailure(failure);
  }
}
