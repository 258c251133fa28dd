import { productTools } from '../agents/tools/product-tools.ts';
import { clearToken, loadToken, saveToken } from '../auth/token-store.ts';
import { signOutSupportWindow } from '../support-window.ts';
import { handle, noInput } from './handle.ts';

export function registerAuthHandlers() {
  handle('auth:get-token', noInput, loadToken);
  handle(
    'auth:set-token',
    ([token], label) => requireToken(token, label),
    (token) => {
      saveToken(token);
      void productTools.ensure('terminal');
    },
  );
  handle('auth:clear-token', noInput, () => {
    try {
      clearToken();
    } finally {
      void productTools.close();
      signOutSupportWindow();
    }
  });
}

function requireToken(value: unknown, label: string): string {
  if (typeof value !== 'string' || value === '')
    throw new Error(`${label} requires a non-empty string token`);
  return value;
}
