import { type Session, session } from 'electron';
import { PAGES_FOLDER } from '../window/pages.ts';
import { buildCspPolicy, shouldStampCsp } from './content-security.ts';
import { isForeignFile } from './internal-navigation.ts';

const ALLOWED_PERMISSIONS = new Set(['clipboard-sanitized-write', 'clipboard-write']);

export function installCsp(isDev = false) {
  stampPolicy(session.defaultSession, buildCspPolicy({ isDev }));
}

/** For documents that come over the network. A file has no headers and carries its policy itself. */
export function stampPolicy(target: Session, policy: string) {
  target.webRequest.onHeadersReceived(({ resourceType, responseHeaders }, answer) => {
    if (!shouldStampCsp(resourceType)) return answer({});
    answer({ responseHeaders: { ...responseHeaders, 'Content-Security-Policy': [policy] } });
  });
}

/** On a `file:` page the policy's 'self' is the whole disk. */
export function confineFiles(target = session.defaultSession) {
  target.webRequest.onBeforeRequest(({ url }, answer) =>
    answer({ cancel: isForeignFile(url, PAGES_FOLDER) }),
  );
}

/** A partition without handlers grants everything. */
export function installPermissionHandlers(target = session.defaultSession) {
  target.setPermissionRequestHandler((_page, permission, answer) =>
    answer(ALLOWED_PERMISSIONS.has(permission)),
  );
  target.setPermissionCheckHandler((_page, permission) => ALLOWED_PERMISSIONS.has(permission));
}

/**
 * On Windows and Linux the shell would fetch its spell checker's dictionaries from a foreign server. On macOS the
 * system checks, and this does nothing (electron/electron: docs/tutorial/spellchecker.md, `SetSpellCheckerLanguages`
 * in shell/browser/api/electron_api_session.cc).
 */
export const fetchNoDictionaries = (target = session.defaultSession) => target.setSpellCheckerLanguages([]);
