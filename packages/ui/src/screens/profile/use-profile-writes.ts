import { useApiClient } from '@orvelle/app-core/api/use-api-client.ts';
import type { ProfileChange } from '@orvelle/app-core/seams/auth-seam.ts';
import { useAuthSecurity } from '@orvelle/app-core/seams/seams.tsx';
import { holds } from '@orvelle/utils/helpers/records.ts';

/** Null once it is saved. The words of a broken connection are not for the reader, so it has none. */
type Failure = { message?: string } | null;

/** Neither rejects. When no answer comes, the account tells whether the change was made. */
export function useProfileWrites(userId: string) {
  const api = useApiClient();
  const security = useAuthSecurity();

  async function lookUp(change: ProfileChange): Promise<Failure> {
    const stored = (await security.getSession().catch(() => null))?.data?.user;
    return stored?.id === userId && holds(stored, change) ? null : {};
  }

  return {
    updateUser: (change: ProfileChange): Promise<Failure> =>
      security.updateUser(change).then(
        ({ error }) => error,
        () => lookUp(change),
      ),
    setMarketing: (optIn: boolean): Promise<Failure> =>
      api.email.preference.$post({ json: { optIn } }).then(
        ({ ok }) => (ok ? null : {}),
        () => lookUp({ marketingOptIn: optIn }),
      ),
  };
}
