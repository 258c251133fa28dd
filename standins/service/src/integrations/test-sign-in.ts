import { exchange } from '../test-client.ts';

/** Opens the page that the application opened, presses a button, and answers the address it leads to. */
export async function decideAtProvider(startUrl: string, decision: 'allowed' | 'denied' = 'allowed') {
  const { origin, pathname } = new URL(startUrl);
  const { status, body } = await exchange<string>(startUrl);
  const token = body.match(/name="token" value="(\w+)"/)?.[1];
  if (!token) throw new Error(`The sign-in page answered ${status}`);
  const form = new URLSearchParams({ token, decision });
  const { headers } = await exchange(origin + pathname, 'POST', form, { origin });
  return new URL(String(headers.refresh).replace('0; url=', ''));
}
