// The bearer in memory. Its lasting copy is the host's, in the keychain.
import { isSameSession } from '@orvelle/utils/helpers/bearer-session.ts';
import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';
import { bridge } from '../bridge.ts';

const ROTATED_TOKEN_HEADER = 'set-auth-token';

let token: string | null = null;
let generation = 0;
const changes = createEmitter();

export const getToken = () => token;

export const onTokenChange = changes.subscribe;

/** Rises at each sign-in and sign-out. A rotation leaves it: that is the same person in a new session. */
export const signInGeneration = () => generation;

export function setToken(next: string | null) {
  if (!isSessionHeld(next)) generation++;
  hold(next);
}

function hold(next: string | null) {
  if (next === token) return;
  token = next;
  changes.publish();
}

/** Whether nobody has signed in or out, and no other session has begun, since this bearer was the held one. */
export const isSessionHeld = (bearer: string | null) => isSameSession(bearer, token);

const rotatedTokenFrom = (response: Response) => response.headers.get(ROTATED_TOKEN_HEADER) || null;

/**
 * Some routes end the session that called them and name a new one. It is held before the first wait, so that
 * whatever the answer sets off carries it. `sentWith` is the bearer held when the request left: a late answer
 * must not bring back a session that has been left since.
 */
export async function adoptRotatedToken(response: Response, sentWith: string | null): Promise<boolean> {
  const rotated = rotatedTokenFrom(response);
  if (rotated === null || rotated === token || !isSessionHeld(sentWith)) return false;
  if (token === null) setToken(rotated);
  else hold(rotated);
  await bridge.auth.setToken(rotated);
  return true;
}
