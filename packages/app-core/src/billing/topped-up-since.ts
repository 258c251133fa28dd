import type { BillingStatus } from './billing-reads.ts';

interface Refusal {
  at: number;
  /** The lowest balance that was read since. */
  lowest: number;
}

/** All chat surfaces are handed the same error, and one that opens later has to know what the others saw. */
const refusals = new WeakMap<Error, Refusal>();

/**
 * Whether somebody has paid since a message was refused for want of money. `isEmpty` says that nothing was left then.
 * `answeredAt` is when the billing status was read: an older one says nothing of that.
 */
export function toppedUpSince(
  error: Error,
  isEmpty: boolean,
  { data, answeredAt }: { data: Pick<BillingStatus, 'credits' | 'hasCredits'> | null; answeredAt: number },
): boolean {
  const refusal = refusals.get(error) ?? { at: Date.now(), lowest: isEmpty ? 0 : Number.POSITIVE_INFINITY };
  refusals.set(error, refusal);
  if (!data || answeredAt <= refusal.at) return false;
  // Whoever spends somebody else's money is told only whether there is any.
  const balance = data.credits ?? Number(data.hasCredits);
  refusal.lowest = Math.min(refusal.lowest, balance);
  return balance > refusal.lowest;
}
