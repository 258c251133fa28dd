import { AnalyticsSync } from './components/analytics-sync.tsx';
import { AuthGate } from './components/auth-gate/auth-gate.tsx';
import { ErrorBoundary } from './errors/error-boundary.tsx';
import { AppCoreProvider } from './providers/app-core-provider.tsx';
import { AuthProvider } from './providers/auth-provider.tsx';
import { IntlProviderWrapper } from './providers/intl-provider-wrapper.tsx';
import { LocaleProvider } from './providers/locale-provider.tsx';
import { ModalProvider } from './providers/modal-provider.tsx';
import { QueryProvider } from './providers/query-provider.tsx';
import { ThemeProvider } from './providers/theme-provider.tsx';

export function App() {
  return (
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
                </AuthProvider>
              </IntlProviderWrapper>
            </LocaleProvider>
          </QueryProvider>
        </AppCoreProvider>
      </ThemeProvider>
    </ErrorBoundary>
  );
}
