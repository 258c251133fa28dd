import { isInAppPath } from '@orvelle/utils/helpers/redirects.ts';
import { OAUTH_OUTCOMES, type OAuthOutcome } from '../api/integration-routes.ts';
import type { IntegrationsApi } from './integrations-client.ts';
import { type ClaimOutcome, completeOAuthHandoff } from './oauth-handoff.ts';

/** What one visit to the page is for. */
export interface IntegrationsLanding {
  outcome: OAuthOutcome | null;
  /** The entry to connect, or the one that a returning sign-in was for. */
  connect: string | null;
  reconnect: string | null;
  redirect: string | null;
  /** The one-time code of a sign-in that ended in the browser. */
  complete: string | null;
  /** Empty for a plain visit. */
  key: string;
}

export function readLanding(query: URLSearchParams): IntegrationsLanding {
  const redirect = query.get('redirect');
  const landing = {
    outcome: OAUTH_OUTCOMES.find((outcome) => outcome === query.get('oauth')) ?? null,
    connect: query.get('connect'),
    reconnect: query.get('reconnect'),
    redirect: redirect !== null && isInAppPath(redirect) ? redirect : null,
    complete: query.get('complete'),
  };
  const values = Object.values(landing);
  return { ...landing, key: values.every((value) => value === null) ? '' : values.join('|') };
}

// A landing stays in the route once it is handled, and a code can come by loopback, link and poll.
// So what was done is remembered for the whole run, not for a mount.
let handledLanding: string | null = null;
const completionClaims = new Map<string, Promise<ClaimOutcome>>();
const announcedCompletions = new Set<string>();

/** A code that has been told of makes a plain visit. */
export function unspentLanding(query: URLSearchParams) {
  const landing = readLanding(query);
  const isSpent = landing.complete !== null && announcedCompletions.has(landing.complete);
  return isSpent ? readLanding(new URLSearchParams()) : landing;
}

export const isHandled = ({ key }: IntegrationsLanding) => handledLanding === key;

/** A plain visit clears the memory, so that a later sign-in with the same query counts again. */
export function markHandled({ key }: IntegrationsLanding) {
  handledLanding = key || null;
}

/** The service refuses a second claim, so every later caller shares the first. */
export function claimCompletion(
  api: IntegrationsApi,
  provider: string,
  code: string,
  projectId: string | null,
) {
  const claim = completionClaims.get(code) ?? completeOAuthHandoff(api, provider, code, projectId);
  completionClaims.set(code, claim);
  return claim;
}

/** True for the first to ask, who then tells the outcome. */
export function takeAnnouncement(code: string) {
  const isFirst = !announcedCompletions.has(code);
  announcedCompletions.add(code);
  return isFirst;
}
