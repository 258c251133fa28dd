import { AnalyticsSync } from './components/analytics-sync.tsx';
import { AuthGate } from './components/auth-gate/auth-gate.tsx';
import { FileDownloadNotice } from './components/root-chrome/file-download-notice.tsx';
import { ImpersonationBanner } from './components/root-chrome/impersonation-binding.tsx';
import { LiveUpdatesMount } from './components/root-chrome/live-updates-mount.tsx';
import { SupportLauncher } from './components/root-chrome/support-launcher.tsx';
import { UpdateReadyNotice } from './components/root-chrome/update-ready-notice.tsx';
import { WindowTitleBar } from './components/root-chrome/window-title-bar.tsx';
import { ErrorBoundary } from './errors/error-boundary.tsx';
import { AppCoreProvider } from './providers/app-core-provider.tsx';
import { AuthProvider } from './providers/auth-provider.tsx';
import { IntlProviderWrapper } from './providers/intl-provider-wrapper.tsx';
import { LocaleProvider } from './providers/locale-provider.tsx';
import { ModalProvider } from './providers/modal-provider.tsx';
import { QueryProvider } from './providers/query-provider.tsx';
import { ThemeProvider } from './providers/theme-provider.tsx';
import { ToasterProvider } from './providers/toaster-provider.tsx';

export function App() {
  return (
    <>
      {/* Stands outside of the error boundary, so that a crashed window can still be dragged. */}
      <WindowTitleBar />
      <ErrorBoundary>
        <ThemeProvider>
          <AppCoreProvider>
            <QueryProvider>
              <LocaleProvider>
                <IntlProviderWrapper>
                  <AuthProvider>
                    <AnalyticsSync />
                    <ModalProvider>
                      <AuthGate />
                    </ModalProvider>
                    <SupportLauncher />
                    <LiveUpdatesMount />
                    <ImpersonationBanner />
                  </AuthProvider>
                  <FileDownloadNotice />
                  <UpdateReadyNotice />
                </IntlProviderWrapper>
              </LocaleProvider>
            </QueryProvider>
            <ToasterProvider />
          </AppCoreProvider>
        </ThemeProvider>
      </ErrorBoundary>
    </>
  );
}
