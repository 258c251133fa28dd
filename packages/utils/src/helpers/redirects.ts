import { config } from '@orvelle/config/app-config.ts';
import { committedOriginsFor } from '../origins.ts';

const MAX_PATH_LENGTH = 512;

/** Browsers read a backslash as a slash and skip control characters, so either can hide a "//host". */
const hidesHost = (character: string) => character === '\\' || character < ' ';

/** Every other scheme has the one origin "null": trusting one such address would let all of them pass. */
function webOriginOf(address: string): string | null {
  const url = URL.parse(address);
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url.origin : null;
}

/** A path inside the application, or an address on an origin of ours. */
export function isValidRedirectUrl(
  url: string | null | undefined,
  extraOrigins: readonly string[] = [],
): boolean {
  if (!url || [...url].some(hidesHost)) return false;
  if (url.startsWith('/')) return !url.startsWith('//');
  const origin = webOriginOf(url);
  const trusted = [config.baseUrl, ...committedOriginsFor(config.origins, true), ...extraOrigins];
  return origin !== null && trusted.some((entry) => webOriginOf(entry) === origin);
}

/** A desktop window has no web origin of its own: a path is all that it can follow. */
export function isInAppPath(path: string): boolean {
  return path.length <= MAX_PATH_LENGTH && path.startsWith('/') && isValidRedirectUrl(path);
}
