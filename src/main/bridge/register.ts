import { registerAgentHandlers } from './agents.ts';
import { registerAuthHandlers } from './auth.ts';
import { registerBackendHandlers } from './backend.ts';
import { registerDeepLinkHandlers } from './deep-links.ts';
import { registerLoginItemHandlers } from './login-items.ts';
import { registerShellHandlers } from './shell.ts';
import { registerSupportHandlers } from './support.ts';
import { registerUpdateHandlers } from './updates.ts';

/** Registers, once for the run, every operation that the page can reach. */
export function registerIpcHandlers() {
  registerAuthHandlers();
  registerShellHandlers();
  registerSupportHandlers();
  registerUpdateHandlers();
  registerDeepLinkHandlers();
  registerBackendHandlers();
  registerAgentHandlers();
  registerLoginItemHandlers();
}
