import { afterAll, expect, it } from 'vitest';
import { HOUSEHOLD_ID } from '../people.ts';
import { startService } from '../service.ts';
import {
  approveDevice,
  controlOf,
  createClient,
  denyDevice,
  exchange,
  requestDeviceCode,
  signIn,
} from '../test-client.ts';

const service = await startService({ control: true, pollIntervalSeconds: 0 });
const control = controlOf(service);
afterAll(service.close);

const page = async (url: string) => (await exchange<string>(url)).body;

it('signs a waiting device in as the chosen person, once', async () => {
  const { pageUrl, userCode, grant, poll } = await requestDeviceCode(service);
  expect(await page(pageUrl)).toContain(userCode);
  expect(await page(pageUrl)).toMatch(/value="nora" checked/);
  expect((await poll()).body.error).toBe('authorization_pending');

  await approveDevice(service, userCode.toLowerCase().replace('-', ' '), 'jonas');
  await expect(approveDevice(service, pageUrl, 'olga')).rejects.toThrow('400');
  const token = await createClient(service).post<{ access_token: string }>(
    '/auth/device/token',
    new URLSearchParams(grant),
  );
  expect((await createClient(service, token.body.access_token).get('/auth/get-session')).body).toMatchObject({
    user: { id: 'jonas', onboardingCompleted: true, role: 'user' },
    session: { activeOrganizationId: HOUSEHOLD_ID },
  });
  expect((await poll()).body.error).toBe('invalid_grant');
});

it('tells the device of a denial', async () => {
  const { userCode, poll } = await requestDeviceCode(service);
  await denyDevice(service, userCode);
  expect(await poll()).toMatchObject({ status: 400, body: { error: 'access_denied' } });
});

it('approves no code that has expired', async () => {
  const { pageUrl, poll } = await requestDeviceCode(service);
  await control.order('expire-codes');
  expect(await page(pageUrl)).toContain('This code has expired.');
  await expect(approveDevice(service, pageUrl)).rejects.toThrow('400');
  expect((await poll()).body.error).toBe('expired_token');
});

it('slows down a device that asks too often, and any device when told to', async () => {
  const patient = await startService({ pollIntervalSeconds: 600 });
  const hasty = await requestDeviceCode(patient);
  await hasty.poll();
  expect((await hasty.poll()).body.error).toBe('slow_down');
  await patient.close();

  const { poll } = await requestDeviceCode(service);
  await control.slowDown();
  expect((await poll()).body.error).toBe('slow_down');
  expect((await poll()).body.error).toBe('authorization_pending');
});

it('admits only the desktop application', async () => {
  const answer = await createClient(service).post('/auth/device/code', { client_id: 'other' });
  expect(answer.body).toMatchObject({ error: 'invalid_client' });
});

it.each<Record<string, string>>([
  {},
  { origin: 'https://elsewhere.example' },
  { origin: 'http://127.0.0.1:1', 'sec-fetch-site': 'same-site' },
])('refuses a form posted with %o', async (headers) => {
  const { userCode, poll } = await requestDeviceCode(service);
  const form = new URLSearchParams({ user_code: userCode, decision: 'approved', person: 'nora' });
  expect((await exchange(`${service.origin}/device`, 'POST', form, headers)).status).toBe(403);
  expect((await poll()).body.error).toBe('authorization_pending');
});

it('escapes what was typed and what people call themselves', async () => {
  const markup = '"><script>alert(1)</script>';
  await (await signIn(service, 'emil')).post('/auth/update-user', { name: markup });
  const { pageUrl } = await requestDeviceCode(service);
  for (const url of [pageUrl, `${service.origin}/device?user_code=${encodeURIComponent(markup)}`]) {
    expect(await page(url)).toContain('&quot;&gt;&lt;script&gt;');
    expect(await page(url)).not.toContain('<script');
  }
});

it('dresses the page in the application’s theme, dark where the system is', async () => {
  const styles = await page(`${service.origin}/device/page.css`);
  expect(styles).toMatch(/prefers-color-scheme: dark\) \{ :root \{[^}]*--card:/);
  expect(styles).not.toContain('@import');
});
