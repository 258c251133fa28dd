import type { adminClient, organizationClient, twoFactorClient } from 'better-auth/client/plugins';
import type { createAuthClient } from 'better-auth/react';
import type { SignedInUser } from '../auth/auth-context.ts';
import type { UserRole } from '../auth/roles.ts';

type NoOptions = Record<never, never>;

/** Only types: the host builds the client, and shared screens see the operations that they call. */
type Client = ReturnType<
  typeof createAuthClient<{
    plugins: [
      ReturnType<typeof organizationClient<NoOptions>>,
      ReturnType<typeof twoFactorClient>,
      ReturnType<typeof adminClient<NoOptions>>,
    ];
  }>
>;

type ProfileChange = Partial<
  Pick<SignedInUser, 'name' | 'image' | 'country' | 'phone' | 'marketingOptIn' | 'analyticsOptOut'>
>;

export type AuthOrganization = Pick<
  Client,
  'organization' | 'useActiveOrganization' | 'useListOrganizations'
>;

export interface AuthSecurity
  extends Pick<
    Client,
    | 'twoFactor'
    | 'changePassword'
    | 'requestPasswordReset'
    | 'listAccounts'
    | 'listSessions'
    | 'revokeSession'
    | 'revokeOtherSessions'
  > {
  updateUser(
    change: ProfileChange,
  ): Promise<{ error: { status: number; code?: string; message?: string } | null }>;
}

export type AuthAdmin = Client['admin'];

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
