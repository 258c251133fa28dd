import { config } from '@orvelle/config/app-config.ts';
import { cursorDeeplink, mcpServerName } from '@orvelle/utils/mcp-connect.ts';
import { shell } from 'electron';
import { backendApiUrl } from '../backend-origin.ts';
import { log } from '../log.ts';

/**
 * The one address of another program that the page may open. It is built here and must match in full:
 * any other text under that scheme could make the editor install a command.
 */
export function openInstallLink(url: string) {
  if (url !== cursorDeeplink(mcpServerName(config.siteName), `${backendApiUrl()}/mcp`)) return;
  shell.openExternal(url).catch((error) => log.warn('desktop: could not open the install link', error));
}
