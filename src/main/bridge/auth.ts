import { clearToken, loadToken, saveToken } from '../auth/token-store.ts';
import { signOutSupportWindow } from '../support-window.ts';
import { handle, noInput } from './handle.ts';

export function registerAuthHandlers() {
  handle('auth:get-token', noInput, loadToken);
  handle('auth:set-token', ([token], label) => requireToken(token, label), saveToken);
  handle('auth:clear-token', noInput, () => {
    try {
      clearToken();
    } finally {
      signOutSupportWindow();
    }
  });
}

function requireToken(value: unknown, label: string): string {
  if (typeof value !== 'string' || value === '')
    throw new Error(`${label} requires a non-empty string token`);
  return value;
}
