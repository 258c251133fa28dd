// Each answers as the authentication client does: a refusal is a value, and a failed transport rejects.
import { authClient } from './auth-client.ts';

const QR_OPTIONS = { width: 200, margin: 2 };

/** Makes a new secret. Nothing is switched on until a code for it has been verified. */
export const startTwoFactorEnrollment = (password: string) => authClient.twoFactor.enable({ password });

/** Replaces this device's session; the transport holds the new bearer before the answer is seen. */
export const verifyTwoFactorCode = (code: string) => authClient.twoFactor.verifyTotp({ code });

/** Replaces this device's session too. */
export const disableTwoFactor = (password: string) => authClient.twoFactor.disable({ password });

export const regenerateBackupCodes = (password: string) =>
  authClient.twoFactor.generateBackupCodes({ password });

export const revokeOtherSessions = () => authClient.revokeOtherSessions();

/** Drawn on this device: the address holds the secret. */
export async function totpQrDataUrl(totpUri: string): Promise<string> {
  const { toDataURL } = await import('qrcode');
  return toDataURL(totpUri, QR_OPTIONS);
}
