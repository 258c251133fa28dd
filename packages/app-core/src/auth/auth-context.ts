import { createContext } from 'react';
import { useProvided } from '../hooks/use-provided.ts';

export interface SignedInUser {
  id: string;
  email: string;
  name: string;
  image?: string | null;
  /** As stored; narrow it with `isUserRole`. */
  role?: string | null;
  emailVerified: boolean;
  twoFactorEnabled?: boolean | null;
  createdAt: Date | string;
  country?: string | null;
  phone?: string | null;
  marketingOptIn?: boolean | null;
  analyticsOptOut?: boolean | null;
  onboardingCompleted?: boolean | null;
}

/** A read that got no answer is not a sign-out, and must never be taken for one. */
export type SessionAnswer = { known: true; user: SignedInUser | null } | { known: false };

export type SessionInterruption = 'unreachable' | 'ended';

export interface AuthState {
  user: SignedInUser | null;
  /** The keychain restore and the first session read are still running. */
  isPending: boolean;
  /** The last session read gave an answer. */
  sessionResolved: boolean;
  /** What has come between a person and their session, when it was not their own sign-out. */
  interruption?: SessionInterruption;
  refresh(): Promise<SessionAnswer>;
  /** "ended" when it is the service, and not the person, that has ended the session. */
  signOut(interruption?: 'ended'): Promise<void>;
}

export const AuthContext = createContext<AuthState | null>(null);

export const useAuth = () => useProvided(AuthContext, 'useAuth must be used within an AuthProvider');
