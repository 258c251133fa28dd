import type { AuthAnswer } from '../seams/auth-seam.ts';

const TOTP_CODE_LENGTH = 6;

export type TwoFactorMode = 'enable' | 'disable' | 'backup-codes';

interface TwoFactorEnrollment {
  /** The `otpauth://` address, which holds the shared secret. */
  totpUri: string;
  backupCodes: string[];
}

export interface TwoFactorFailure {
  kind: 'failed';
  /** What the service said, in its own words. Null when it said nothing. */
  message: string | null;
}

export type TwoFactorAck = { kind: 'ok' } | TwoFactorFailure;

export type TwoFactorOutcome =
  | TwoFactorAck
  | { kind: 'codes'; backupCodes: string[] }
  | { kind: 'enrolled'; enrollment: TwoFactorEnrollment };

const failureMessage = ({ error }: AuthAnswer): string | null => error?.message || null;

const failed = (answer: AuthAnswer): TwoFactorFailure => ({
  kind: 'failed',
  message: failureMessage(answer),
});

/** An answer without an address for the authenticator app fails too: there would be nothing to scan. */
export function readTwoFactorEnrollment(
  answer: AuthAnswer<{ method?: string; totpURI?: string; backupCodes?: string[] }>,
): TwoFactorOutcome {
  const { method, totpURI, backupCodes = [] } = answer.data ?? {};
  if (answer.error || method !== 'totp' || !totpURI) return failed(answer);
  return { kind: 'enrolled', enrollment: { totpUri: totpURI, backupCodes } };
}

/** Throws for a success without codes: the earlier ones may be void by then, and nobody has seen others. */
export function readBackupCodes(answer: AuthAnswer<{ backupCodes?: string[] }>): TwoFactorOutcome {
  if (answer.error) return failed(answer);
  const backupCodes = answer.data?.backupCodes;
  if (!backupCodes?.length) throw new Error('The answer holds no backup codes');
  return { kind: 'codes', backupCodes };
}

export const readTwoFactorAck = (answer: AuthAnswer): TwoFactorAck =>
  answer.error ? failed(answer) : { kind: 'ok' };

export const totpSecretFromUri = (totpUri: string): string => /[?&]secret=([^&]*)/.exec(totpUri)?.[1] ?? '';

export const isCompleteTotpCode = (code: string): boolean => code.length === TOTP_CODE_LENGTH;

/**
 * The digits of a typed code, as they were typed: a text that changes while an input method composes it would be
 * doubled. A Japanese one writes wide digits, and an Arabic or Persian keyboard has its own.
 */
export const codeDigits = (text: string): string =>
  text.replace(/[^0-9\u0660-\u0669\u06F0-\u06F9\uFF10-\uFF19]/g, '').slice(0, TOTP_CODE_LENGTH);

/** The same digits as the service knows them. In all these scripts, the last four bits are the figure. */
export const plainCode = (digits: string): string =>
  digits.replace(/./g, (digit) => String(digit.charCodeAt(0) & 15));
