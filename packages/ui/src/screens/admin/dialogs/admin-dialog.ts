import type { MutationResult } from '../../../lib/run-mutation.ts';

export interface AdminDialogProps {
  isOpen: boolean;
  onClose(): void;
}

export interface AccountDialogProps extends AdminDialogProps {
  /** Null while it closes. */
  userId: string | null;
}

export const FAILED: MutationResult = { outcome: 'failed' };

/** An operation of the authentication service is refused in that service's own words. */
export async function operationOutcome(
  call: Promise<{ error: { message?: string } | null }>,
): Promise<MutationResult> {
  const { error } = await call;
  return error ? { outcome: 'failed', message: error.message } : { outcome: 'ok' };
}

/** Of a route only the status is read. */
export const routeOutcome = async (call: Promise<Response>): Promise<MutationResult> =>
  (await call).ok ? { outcome: 'ok' } : FAILED;
