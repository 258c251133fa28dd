/**
 * Runs `end` once the process that started this one is gone, even if it sent no signal, as when its terminal
 * was closed.
 */
export function whenOrphaned(end) {
  const parent = process.ppid;
  setInterval(() => process.ppid !== parent && end(), 1_000).unref();
}
