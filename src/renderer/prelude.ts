import { keepKeyboardPlace } from '@orvelle/ui/lib/keyboard-place.ts';
import { ignoreStrayPresses } from '@orvelle/ui/lib/stray-press.ts';
import { initRendererErrorReporting } from './errors/error-reporting.ts';
import { clientConfig } from './lib/config.ts';
import { session } from './lib/session/session-store.ts';
import { applyStoredTheme } from './lib/theme.ts';
import { applyWindowChromeClass, bindWindowChromeToFullScreen } from './lib/window-chrome.ts';
import { bindQueryFocusToWindow, installWindowFocusPause } from './lib/window-focus.ts';

// All of this is done before the first picture, and lasts as long as the page. The build runs it while the
// rest of the script is still being compiled, so it imports nothing that draws.
initRendererErrorReporting();
void session.restore();
document.title = clientConfig.displayName;
applyStoredTheme();
ignoreStrayPresses();
keepKeyboardPlace();
installWindowFocusPause(window, document.documentElement);
bindQueryFocusToWindow(window);
applyWindowChromeClass(document.documentElement);
bindWindowChromeToFullScreen(document.documentElement);
