import { productTools } from '../agents/tools/product-tools.ts';
import { clearToken, loadToken, saveToken } from '../auth/token-store.ts';
import { signOutSupportWindow } from '../support-window.ts';
import { type CallHandlers, handler, noInput } from './handle.ts';

export const authCalls = {
  'auth:get-token': handler(noInput, loadToken),
  'auth:set-token': handler(requireToken, (token) => {
    saveToken(token);
    void productTools.ensure('terminal');
  }),
  'auth:clear-token': handler(noInput, () => {
    try {
      clearToken();
    } finally {
      void productTools.close();
      signOutSupportWindow();
    }
  }),
} satisfies Partial<CallHandlers>;

function requireToken([token]: unknown[], label: string): string {
  if (typeof token !== 'string' || token === '')
    throw new Error(`${label} requires a non-empty string token`);
  return token;
}
