/** Runs `end` when the process that started this one is gone without a word, a closed terminal among them. */
export function whenOrphaned(end) {
  const parent = process.ppid;
  setInterval(() => process.ppid !== parent && end(), 1_000).unref();
}
