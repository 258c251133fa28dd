/** Aborts after `ms` with a "TimeoutError", or with the caller's own reason before that. Keeps no process alive. */
export function deadlineSignal(ms: number, signal?: AbortSignal): AbortSignal {
  const deadline = AbortSignal.timeout(ms);
  return signal ? AbortSignal.any([signal, deadline]) : deadline;
}
