import { shutdownRuntimeForQuit } from './runtime/runtime-host.ts';
import { stagePerson } from './runtime-data.ts';
import { terminalManager } from './terminals/terminal-manager.ts';

/**
 * Who signed in last. The host keeps this, since the page may be reloaded between one person and the next.
 */
let lastPerson: string | undefined;

/**
 * Terminals outlast a sign-out, so that the same person finds them again. They end when somebody else signs
 * in, who could read the figures in them.
 */
export function setPerson(userId: string) {
  if (lastPerson !== undefined && lastPerson !== userId) terminalManager().shutdown();
  lastPerson = userId;
  stagePerson(userId);
}

/** Runs at quit and again when the window is gone; the second time nothing is left to stop. */
export function stopLocalAgents() {
  shutdownRuntimeForQuit();
  terminalManager().shutdown();
}
