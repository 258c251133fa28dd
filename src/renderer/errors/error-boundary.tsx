import { Component, type ErrorInfo, type ReactNode } from 'react';
import { desktopAnalytics } from '../lib/analytics/desktop-analytics.ts';
import { logReportingFailure } from '../lib/analytics/reporting-log.ts';
import { captureRendererError, REPORTING_FAILED } from './error-reporting.ts';
import { LastResortPage } from './last-resort-page.tsx';

/** Around every provider. Errors of a single screen are the router's; only a reload leads out of this one. */
export class ErrorBoundary extends Component<{ children?: ReactNode }, { hasError: boolean }> {
  state = { hasError: false };

  static getDerivedStateFromError() {
    return { hasError: true };
  }

  componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error('renderer crashed', error, componentStack);
    captureRendererError(error);
    try {
      desktopAnalytics.track('error_boundary', { surface: 'root' });
    } catch (failure) {
      // A missing bridge may be what crashed the page, and a throw from here would blank the window.
      logReportingFailure(REPORTING_FAILED, failure);
    }
  }

  render() {
    return this.state.hasError ? <LastResortPage /> : this.props.children;
  }
}
