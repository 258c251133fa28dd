import { settleWrite } from '@orvelle/app-core/api/settle-write.ts';
import { useApiClient } from '@orvelle/app-core/api/use-api-client.ts';
import type { ProfileChange } from '@orvelle/app-core/seams/auth-seam.ts';
import { useAuthSecurity } from '@orvelle/app-core/seams/seams.tsx';
import { holds } from '@orvelle/utils/helpers/records.ts';

export function useProfileWrites(userId: string) {
  const { preference } = useApiClient().email;
  const security = useAuthSecurity();

  async function isStored(change: ProfileChange) {
    const user = (await security.getSession()).data?.user;
    if (user?.id !== userId) throw new Error('The account could not be read');
    return holds(user, change);
  }

  return {
    updateUser: (change: ProfileChange) =>
      settleWrite(
        () => security.updateUser(change),
        () => isStored(change),
      ),
    setMarketing: (optIn: boolean) =>
      settleWrite(
        () => preference.$post({ json: { optIn } }),
        () => isStored({ marketingOptIn: optIn }),
      ),
  };
}
