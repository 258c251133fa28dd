import { createRoot } from 'react-dom/client';
import { ErrorBoundary } from './errors/error-boundary.tsx';
import { initRendererErrorReporting } from './errors/error-reporting.ts';
import { applyTheme } from './lib/theme.ts';
import { IntlProviderWrapper } from './providers/intl-provider-wrapper.tsx';
import { LocaleProvider } from './providers/locale-provider.tsx';
import { FirstLook } from './screens/first-look.tsx';
import './styles.css';

initRendererErrorReporting();
applyTheme();
const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(
  <ErrorBoundary>
    <LocaleProvider>
      <IntlProviderWrapper>
        <FirstLook />
      </IntlProviderWrapper>
    </LocaleProvider>
  </ErrorBoundary>,
);
