import { shutdownRuntimeForQuit } from './runtime/runtime-host.ts';
import { terminalManager } from './terminals/terminal-manager.ts';

/** Runs at quit and again when the window is gone; the second time nothing is left to stop. */
export function stopLocalAgents() {
  shutdownRuntimeForQuit();
  terminalManager().shutdown();
}
