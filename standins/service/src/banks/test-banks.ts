import { generateKeyPairSync } from 'node:crypto';
import type { BankImport } from '@orvelle/wealth/wire/banks.ts';
import { expect } from 'vitest';
import { exchange, type TestClient } from '../test-client.ts';

export const madeUpKey = () =>
  String(generateKeyPairSync('ed25519').privateKey.export({ type: 'pkcs8', format: 'pem' }));

/** The link by which one of the bank's pages leads back. */
export const landingIn = (page: string) => page.match(/href="(\w+:\/\/settings[^"]+)"/)?.[1] ?? '';

/** Presses a button on the page that the application opened, and answers the link back. */
export async function decideAtBank(pageUrl: string, decision: 'approve' | 'cancel' = 'approve') {
  const { origin, pathname, searchParams } = new URL(pageUrl);
  const form = new URLSearchParams({ state: searchParams.get('state') ?? '', decision });
  return landingIn((await exchange<string>(origin + pathname, 'POST', form, { origin })).body);
}

export const askForBank = (client: TestClient, request: object = {}) =>
  client.post<{ url: string }>('/wealth/banks/connect', {
    country: 'LT',
    institutionId: 'lt-kustbanken',
    customerType: 'PERSONAL',
    origin: 'DESKTOP',
    ...request,
  });

export const importEnded = (client: TestClient, id: string) =>
  expect
    .poll(async () => (await client.get<BankImport>(`/wealth/banks/connections/${id}/import`)).body.status, {
      timeout: 30_000,
    })
    .toBe('DONE');

/** Connects Kustbanken, or what `request` names, and waits for its import. Answers the connection's id. */
export async function connectBank(client: TestClient, request?: object) {
  const landing = await decideAtBank((await askForBank(client, request)).body.url);
  const id = new URL(landing).searchParams.get('bankImport')!;
  await importEnded(client, id);
  return id;
}
