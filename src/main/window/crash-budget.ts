const MAX_RELOADS = 3;
const WITHIN_MS = 60_000;

/** Answers whether a crashed page is loaded again: one that crashes at every load must not do so for ever. */
export function createCrashBudget() {
  let reloads: number[] = [];
  return (nowMs: number) => {
    reloads = reloads.filter((atMs) => nowMs - atMs < WITHIN_MS);
    if (reloads.length >= MAX_RELOADS) return false;
    reloads.push(nowMs);
    return true;
  };
}
