import { slugifyName } from './helpers/slugs.ts';

/** The service names itself by the same rule, so a client shows one product. */
export const mcpServerName = (siteName: string) => slugifyName(siteName, '-');

/** It holds no key: the editor signs in through the browser when it first connects. */
export function cursorDeeplink(name: string, url: string): string {
  const config = btoa(String.fromCharCode(...new TextEncoder().encode(JSON.stringify({ url }))));
  return `cursor://anysphere.cursor-deeplink/mcp/install?name=${encodeURIComponent(name)}&config=${encodeURIComponent(config)}`;
}
