import type { adminClient, organizationClient, twoFactorClient } from 'better-auth/client/plugins';
import type { createAuthClient } from 'better-auth/react';
import type { SignedInUser } from '../auth/auth-context.ts';
import type { UserRole } from '../auth/roles.ts';

type NoOptions = Record<never, never>;
type ClientWith<
  Plugin extends ReturnType<
    typeof adminClient<NoOptions> | typeof organizationClient<NoOptions> | typeof twoFactorClient
  >,
> = ReturnType<typeof createAuthClient<{ plugins: [Plugin] }>>;

export type AuthOrganization = Pick<
  ClientWith<ReturnType<typeof organizationClient<NoOptions>>>,
  'organization' | 'useActiveOrganization' | 'useListOrganizations'
>;

export type AuthSecurity = Pick<
  ClientWith<ReturnType<typeof twoFactorClient>>,
  | 'twoFactor'
  | 'updateUser'
  | 'changePassword'
  | 'requestPasswordReset'
  | 'listAccounts'
  | 'listSessions'
  | 'revokeSession'
  | 'revokeOtherSessions'
>;

export type AuthAdmin = ClientWith<ReturnType<typeof adminClient<NoOptions>>>['admin'];

/** The session as screens read it. */
export interface ScreenSession {
  user: (Omit<SignedInUser, 'role' | 'onboardingCompleted'> & { role?: UserRole }) | null;
  sessionToken?: string;
  /** The admin who is acting as this user. */
  impersonatedBy?: string | null;
  refresh(): Promise<void>;
  isPending: boolean;
}

export interface AuthSeam {
  useSession(): ScreenSession;
  organization: AuthOrganization;
  security?: AuthSecurity;
  admin?: AuthAdmin;
}
