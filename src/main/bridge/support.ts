import { parseSupportIdentity, supportChatAvailable } from '../support-chat.ts';
import { openSupportWindow } from '../support-window.ts';
import { handle } from './handle.ts';

export function registerSupportHandlers() {
  handle(
    'support:open',
    ([identity], label) => {
      if (!supportChatAvailable({ isDev: false })) throw new Error(`${label} is not available in this build`);
      return parseSupportIdentity(identity, `${label}.identity`);
    },
    openSupportWindow,
  );
}
