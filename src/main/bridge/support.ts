import { parseSupportIdentity, supportChatAvailable } from '../support-chat.ts';
import { openSupportWindow } from '../support-window.ts';
import { type CallHandlers, handler } from './handle.ts';

export const supportCalls = {
  'support:open': handler(([identity], label) => {
    if (!supportChatAvailable({ isDev: false })) throw new Error(`${label} is not available in this build`);
    return parseSupportIdentity(identity, `${label}.identity`);
  }, openSupportWindow),
} satisfies Partial<CallHandlers>;
