import type { AdminUserRow } from '@orvelle/app-core/admin/admin-rows.ts';
import { toAdminUserRow } from '@orvelle/app-core/admin/queries/users.ts';
import { isNotFound, readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import type { ApiResponse } from '@orvelle/app-core/api/route-tree.ts';
import { useApiClient } from '@orvelle/app-core/api/use-api-client.ts';

export interface AdminDialogProps {
  isOpen: boolean;
  onClose(): void;
}

export interface AccountDialogProps extends AdminDialogProps {
  /** Null while it closes. */
  userId: string | null;
}

/** Whether the service says that it can't find something. Any other failure does not tell, and is thrown. */
export const isGone = (read: Promise<ApiResponse>) =>
  readAnswer(read).then(
    () => false,
    (error) => {
      if (isNotFound(error)) return true;
      throw error;
    },
  );

/** Whether an account is now as it should be. */
export function useAccountCheck() {
  const { users } = useApiClient().admin;
  return async (id: string, isAsWanted: (user: AdminUserRow) => boolean) => {
    const { user } = await readAnswer(users[':id'].$get({ param: { id } }));
    return Boolean(user) && isAsWanted(toAdminUserRow(user));
  };
}
