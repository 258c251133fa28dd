import { desktopConfig } from '@orvelle/config/desktop.ts';
import { app } from 'electron';

/** Written in by the build, from its setting BASE_URL. */
declare const BUILD_WEB_ORIGIN: string | undefined;

const webOrigin = typeof BUILD_WEB_ORIGIN === 'string' ? BUILD_WEB_ORIGIN : desktopConfig.baseUrl;

/** A development run may talk to a service on this machine; an installed one cannot be told to. */
export function backendApiUrl(): string {
  return (!app.isPackaged && process.env.PUBLIC_API_URL) || `${webOrigin}/api`;
}

export const backendOrigin = () => new URL(backendApiUrl()).origin;
