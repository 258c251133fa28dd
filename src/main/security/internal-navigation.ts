import { unescape as percentDecode } from 'node:querystring';

/**
 * Whether a navigation stays on a window's own document. Any other, even a file on the same disk,
 * would run with what that window was given.
 */
export function isInternalNavigation(
  targetUrl: string,
  devRendererUrl?: string,
  packagedRendererUrl?: string,
) {
  const target = URL.parse(targetUrl);
  if (!target) return false;
  if (target.protocol === 'file:') {
    const page = URL.parse(packagedRendererUrl ?? '');
    // Node and Chromium escape different characters of one and the same path.
    return page?.host === target.host && percentDecode(page.pathname) === percentDecode(target.pathname);
  }
  return target.origin !== 'null' && URL.parse(devRendererUrl ?? '')?.origin === target.origin;
}
