import { app } from 'electron';
import { setBackendUserAgent } from '../backend/backend-headers.ts';
import { supportsAppLoginItem } from '../login-items/login-item-plan.ts';
import { authCalls } from './auth.ts';
import { backendCalls, backendMessages, finishChanges } from './backend.ts';
import { deepLinkCalls, deepLinkMessages, oauthLoopback } from './deep-links.ts';
import { type CallHandlers, handle, type MessageListeners, receive } from './handle.ts';
import { loginItemCalls } from './login-items.ts';
import { productToolCalls, warmUpTerminalTools } from './product-tools.ts';
import { projectCalls } from './projects.ts';
import { driveMessages, runtimeCalls } from './runtime.ts';
import { shellCalls } from './shell.ts';
import { supportCalls } from './support.ts';
import { terminalCalls } from './terminals.ts';
import { updateCalls } from './updates.ts';

const calls: CallHandlers = {
  ...authCalls,
  ...shellCalls,
  ...supportCalls,
  ...updateCalls,
  ...deepLinkCalls,
  ...backendCalls,
  ...runtimeCalls,
  ...productToolCalls,
  ...projectCalls,
  ...terminalCalls,
  ...loginItemCalls,
};

/** Analytics listens for its own message, since its quit handler has to come after those of the bridge. */
const listeners: Omit<MessageListeners, 'analytics:send'> = {
  ...deepLinkMessages,
  ...backendMessages,
  ...driveMessages,
};

/** Registers, once for the run, every operation that the page can reach. */
export function registerIpcHandlers() {
  setBackendUserAgent(app.userAgentFallback);
  app.on('before-quit', oauthLoopback.close);
  app.on('will-quit', finishChanges);
  warmUpTerminalTools();

  for (const channel of keysOf(calls)) {
    // Linux has no login items, so there the page finds no such call.
    if (channel in loginItemCalls && !supportsAppLoginItem(process.platform)) continue;
    handle(channel, calls[channel]);
  }
  for (const channel of keysOf(listeners)) receive(channel, listeners[channel]);
}

const keysOf = <Table extends object>(table: Table) => Object.keys(table) as (keyof Table)[];
