import { registerAgentHandlers } from './agents.ts';
import { registerAuthHandlers } from './auth.ts';
import { registerBackendHandlers } from './backend.ts';
import { registerShellHandlers } from './shell.ts';

/** Registers, once for the run, every operation that the page can reach. */
export function registerIpcHandlers() {
  registerAuthHandlers();
  registerShellHandlers();
  registerBackendHandlers();
  registerAgentHandlers();
}
