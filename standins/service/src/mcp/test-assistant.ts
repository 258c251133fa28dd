import { type OAuthClientProvider, UnauthorizedError } from '@modelcontextprotocol/sdk/client/auth.js';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import {
  StreamableHTTPClientTransport,
  type StreamableHTTPClientTransportOptions,
} from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import type { OAuthClientInformationMixed, OAuthTokens } from '@modelcontextprotocol/sdk/shared/auth.js';
import type { PersonId } from '../people.ts';
import { exchange } from '../test-client.ts';

export const CALLBACK_URL = 'http://localhost:53682/callback';

async function connect(url: string, options: StreamableHTTPClientTransportOptions) {
  const client = new Client({ name: 'test', version: '1' });
  await client.connect(new StreamableHTTPClientTransport(new URL(url), options));
  return client;
}

/** The MCP SDK's own client, with an API key or a session's bearer. */
export const connectWithBearer = (url: string, bearer: string) =>
  connect(url, { requestInit: { headers: { authorization: `Bearer ${bearer}` } } });

interface SignInOptions {
  name?: string;
  callbackUrl?: string;
  /** The registration of an earlier sign-in. */
  client?: OAuthClientInformationMixed;
}

/**
 * The same client, which knows nothing but the address. It gets as far as the page that it
 * would open in a browser.
 */
export async function beginSignIn(
  url: string,
  { name = 'Test assistant', callbackUrl = CALLBACK_URL, client }: SignInOptions = {},
) {
  const kept: { client?: OAuthClientInformationMixed; tokens?: OAuthTokens; verifier?: string; page?: URL } =
    { client };
  const authProvider: OAuthClientProvider = {
    redirectUrl: callbackUrl,
    clientMetadata: {
      client_name: name,
      redirect_uris: [callbackUrl],
      grant_types: ['authorization_code', 'refresh_token'],
      token_endpoint_auth_method: 'none',
    },
    state: () => 'kept-state',
    clientInformation: () => kept.client,
    saveClientInformation: (client) => void Object.assign(kept, { client }),
    tokens: () => kept.tokens,
    saveTokens: (tokens) => void Object.assign(kept, { tokens }),
    codeVerifier: () => kept.verifier ?? '',
    saveCodeVerifier: (verifier) => void Object.assign(kept, { verifier }),
    redirectToAuthorization: (page) => void Object.assign(kept, { page }),
  };
  await connect(url, { authProvider }).catch((error) => {
    if (!(error instanceof UnauthorizedError)) throw error;
  });
  if (!kept.page) throw new Error('The client was not sent to a sign-in');

  return {
    pageUrl: kept.page.href,
    kept,
    /** Takes the address at which the browser has arrived. */
    async finish(arrivedAt: string) {
      const code = new URL(arrivedAt).searchParams.get('code') ?? '';
      await new StreamableHTTPClientTransport(new URL(url), { authProvider }).finishAuth(code);
      return connect(url, { authProvider });
    },
  };
}

export const approvalPageOf = async (pageUrl: string) =>
  new URL(String((await exchange(pageUrl)).headers.location), pageUrl).href;

/** Presses a button of the approval page, and tells where that leads. */
export async function decideOnPage(
  pageUrl: string,
  decision: 'approved' | 'denied',
  person: PersonId = 'nora',
) {
  const { origin } = new URL(pageUrl);
  const form = new URLSearchParams({ decision, person });
  const { headers } = await exchange(await approvalPageOf(pageUrl), 'POST', form, { origin });
  return String(headers.refresh).replace('0; url=', '');
}
