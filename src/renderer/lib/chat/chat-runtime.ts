// The chat mounts with the window, but its runtime must not start in the way of the first figures.
import { ensureRunnerReady } from '../agents/local-runner.ts';
import { getToken } from '../backend/bearer.ts';

const UNSEEN_START_DELAY_MS = 2000;

const due = Promise.withResolvers<void>();

/** A chat on screen waits for nothing. */
export const noteChatShown = () => due.resolve();

/** Answers whether the runtime serves. */
export async function ensureRunnerForChat(): Promise<boolean> {
  const timer = setTimeout(due.resolve, UNSEEN_START_DELAY_MS);
  await due.promise;
  clearTimeout(timer);
  // The person may have signed out meanwhile.
  return Boolean(getToken()) && (await ensureRunnerReady()).ok;
}
