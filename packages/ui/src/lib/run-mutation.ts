import { toast } from 'sonner';

export type MutationResult =
  { outcome: 'ok' } | { outcome: 'refused'; message: string } | { outcome: 'failed'; message?: string };

/** Runs one write and says in a toast how it ended. Never rejects. */
export async function runMutation(
  mutate: () => Promise<MutationResult>,
  copy: { success: string | (() => string); failed: string },
): Promise<MutationResult['outcome']> {
  const result = await mutate().catch((): MutationResult => ({ outcome: 'failed' }));
  if (result.outcome === 'ok')
    toast.success(typeof copy.success === 'string' ? copy.success : copy.success());
  else toast.error(result.message || copy.failed);
  return result.outcome;
}
