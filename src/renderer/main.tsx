import { ignoreRepeatedPresses } from '@orvelle/ui/lib/repeated-press.ts';
import { createRoot } from 'react-dom/client';
import { App } from './app.tsx';
import { initRendererErrorReporting } from './errors/error-reporting.ts';
import { clientConfig } from './lib/config.ts';
import { session } from './lib/session/session-store.ts';
import { applyStoredTheme } from './lib/theme.ts';
import { applyWindowChromeClass, bindWindowChromeToFullScreen } from './lib/window-chrome.ts';
import { bindQueryFocusToWindow, installWindowFocusPause } from './lib/window-focus.ts';
import './styles.css';

// All of this is done before the first picture, and lasts as long as the page.
initRendererErrorReporting();
void session.restore();
document.title = clientConfig.displayName;
applyStoredTheme();
ignoreRepeatedPresses();
installWindowFocusPause(window, document.documentElement);
bindQueryFocusToWindow(window);
applyWindowChromeClass(document.documentElement);
bindWindowChromeToFullScreen(document.documentElement);

const root = document.getElementById('root');
if (!root) throw new Error('The page has no root element');
createRoot(root).render(<App />);
