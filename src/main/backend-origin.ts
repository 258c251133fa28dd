import { product } from '@orvelle/config/product.ts';
import { app } from 'electron';

/** A development run may talk to a service on this machine; an installed one cannot be told to. */
export function backendApiUrl(): string {
  return (!app.isPackaged && process.env.PUBLIC_API_URL) || `${product.webOrigin}/api`;
}

export const backendOrigin = () => new URL(backendApiUrl()).origin;
