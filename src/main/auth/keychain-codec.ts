import { safeStorage } from 'electron';

/** Null without a keychain, so that the caller stores nothing rather than the plain text. */
export function encryptToBase64<T>(value: T, serialize: (value: T) => string): string | null {
  if (!safeStorage.isEncryptionAvailable()) return null;
  return safeStorage.encryptString(serialize(value)).toString('base64');
}

/** Null without a keychain, and for what is damaged or was encrypted for another user or machine. */
export function decryptFromBase64<T>(ciphertext: string, deserialize: (text: string) => T | null): T | null {
  if (!safeStorage.isEncryptionAvailable()) return null;
  try {
    return deserialize(safeStorage.decryptString(Buffer.from(ciphertext, 'base64')));
  } catch {
    return null;
  }
}
