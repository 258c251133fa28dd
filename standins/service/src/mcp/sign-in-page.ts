import { verifyOAuthQueryParams } from '@better-auth/oauth-provider';
import { type Context, Hono } from 'hono';
import { csrf } from 'hono/csrf';
import { html } from 'hono/html';
import { z } from 'zod';
import { decisionButtons, leadOn, outcomePage, page } from '../approval/approval-pages.ts';
import { lockedDown } from '../approval/approval-routes.ts';
import { chosenPerson, personChoice } from '../approval/person-choice.ts';
import type { Auth } from '../auth/auth.ts';
import type { Database } from '../database.ts';
import { checked } from '../read-request.ts';
import type { Deps } from '../request-context.ts';
import { SIGN_IN_PAGE, SIGN_IN_SECONDS } from './oauth.ts';

const decisionForm = z.object({ decision: z.enum(['approved', 'denied']), person: z.string().optional() });

/** A client's request for a sign-in, as the library has checked and signed it. */
interface SignInRequest {
  query: string;
  clientId: string | null;
  clientName: string;
  redirect: URL;
  state: string | null;
}

// Anybody may register under any name, so the page also says where the answer goes.
const requestPage = (database: Database, { clientName, redirect }: SignInRequest) =>
  page(
    'Connect an assistant',
    html`
      <p>
        <b>${clientName}</b> asks to read and change your books as you, and gets its answer at
        <b>${redirect.protocol}//${redirect.host}</b>. Approve only if you started this there.
      </p>
      <form method="post">${personChoice(database, 'Sign in as')}${decisionButtons}</form>`,
  );

/**
 * The assistant's name as a user agent, with the system that the browser names: the list of signed-in devices
 * is drawn from these. A blank or a slash would end the name there.
 */
function agentOf(clientName: string, browser = '') {
  const token = clientName
    .replace(/[^\w.-]+/g, '-')
    .replace(/^(?![a-z])/i, 'Assistant-')
    .replace(/-+$/, '');
  return [token, /\([^)]*\)/.exec(browser)?.[0]].filter(Boolean).join(' ');
}

const spentPage = (c: Context) =>
  c.html(outcomePage('This sign-in is no longer valid', 'Start it again in your assistant.'), 400);

// An assistant that signs out only gives its token back. The session behind it goes too, since the person finds
// it among their signed-in devices.
const END_WITH_TOKEN = `CREATE TRIGGER IF NOT EXISTS assistant_signed_out AFTER DELETE ON oauthAccessToken
  BEGIN DELETE FROM session WHERE id = OLD.sessionId; END`;

/** The approval page as an outside assistant opens it: one press signs in and consents. */
export function assistantSignInPage(auth: Auth, { database }: Deps) {
  database.sqlite.exec(END_WITH_TOKEN);
  const endEarlierSignIn = database.sqlite.prepare(
    'DELETE FROM oauthAccessToken WHERE clientId = ? AND userId = ?',
  );

  async function requestOf(c: Context): Promise<SignInRequest | null> {
    const { search, searchParams } = new URL(c.req.url);
    const query = search.slice(1);
    if (!(await verifyOAuthQueryParams(query, (await auth.$context).secret))) return null;
    const clientId = searchParams.get('client_id');
    const client = database.sqlite.prepare('SELECT name FROM oauthClient WHERE clientId = ?').get(clientId);
    return {
      query,
      clientId,
      clientName: String(client?.name || 'An assistant'),
      redirect: new URL(searchParams.get('redirect_uri') ?? ''),
      state: searchParams.get('state'),
    };
  }

  /** The session's token never leaves the service: the assistant gets one that opens the tools alone. */
  async function approve(c: Context, { query, clientId, clientName }: SignInRequest, userId: string) {
    const { internalAdapter } = await auth.$context;
    const lasting = {
      expiresAt: new Date(Date.now() + SIGN_IN_SECONDS * 1000),
      userAgent: agentOf(clientName, c.req.header('user-agent')),
    };
    endEarlierSignIn.run(clientId, userId);
    const { token } = await internalAdapter.createSession(userId, false, lasting, true);
    const { url } = await auth.api.oauth2Consent({
      body: { accept: true, oauth_query: query },
      headers: new Headers({ authorization: `Bearer ${token}` }),
    });
    return new URL(url, c.req.url).href;
  }

  /**
   * Makes the address that tells the assistant of a no. The library takes a no only from
   * somebody who is signed in.
   */
  async function deny({ redirect, state }: SignInRequest) {
    const { baseURL: iss } = await auth.$context;
    for (const [name, value] of Object.entries({ error: 'access_denied', state, iss }))
      if (value !== null) redirect.searchParams.set(name, value);
    return redirect.href;
  }

  return new Hono()
    .get(SIGN_IN_PAGE, lockedDown, async (c) => {
      const request = await requestOf(c);
      return request ? c.html(requestPage(database, request)) : spentPage(c);
    })
    .post(SIGN_IN_PAGE, lockedDown, csrf(), async (c) => {
      const { decision, person } = checked(decisionForm, await c.req.parseBody());
      const request = await requestOf(c);
      if (!request) return spentPage(c);
      const name = request.clientName;
      if (decision === 'denied')
        return leadOn(c, await deny(request), {
          title: 'Sign-in denied',
          sentence: 'Nothing was shared.',
          name,
        });
      const account = chosenPerson(database, person);
      const sentence = `It now acts as ${account.name}.`;
      return leadOn(c, await approve(c, request, account.id), {
        title: 'Assistant connected',
        sentence,
        name,
      });
    });
}
