import type { AdminUserRow } from '@orvelle/app-core/admin/admin-rows.ts';
import { toAdminUserRow } from '@orvelle/app-core/admin/queries/users.ts';
import { isNotFound, readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import type { ApiResponse } from '@orvelle/app-core/api/route-tree.ts';
import { useApiClient } from '@orvelle/app-core/api/use-api-client.ts';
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

/**
 * An answer can be lost after the write has landed, and a deletion that is then repeated meets nothing. So what is
 * on record decides about a failure. Where that can't be read either, it stays one.
 */
export async function unlessDone(
  write: Promise<MutationResult>,
  isDone: () => Promise<boolean>,
): Promise<MutationResult> {
  const result = await write.catch(() => FAILED);
  if (result.outcome === 'ok') return result;
  return (await isDone().catch(() => false)) ? { outcome: 'ok' } : result;
}

export const isGone = (read: Promise<ApiResponse>) => readAnswer(read).then(() => false, isNotFound);

/** Whether an account is now as it should be. */
export function useAccountCheck() {
  const { users } = useApiClient().admin;
  return async (id: string, isAsWanted: (user: AdminUserRow) => boolean) => {
    const { user } = await readAnswer(users[':id'].$get({ param: { id } }));
    return user !== undefined && isAsWanted(toAdminUserRow(user));
  };
}
