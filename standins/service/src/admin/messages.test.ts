import type { NotificationRecord } from '@orvelle/app-core/seams/notifications-seam.ts';
import type { EmailAnalytics, EmailDeliverability, EmailLogPage } from '@orvelle/utils/email-records.ts';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { type Service, startService } from '../service.ts';
import { controlOf, signIn, type TestClient } from '../test-client.ts';
import { accepted } from '../wealth/test-books.ts';

type List = { items: Record<string, string>[]; total: number };

const IN_APP = { inApp: true, email: false, sms: false };

let service: Service;
let olga: TestClient;
beforeEach(async () => {
  service = await startService({ control: true, now: '2026-03-15T12:00:00Z' });
  olga = await signIn(service, 'olga');
});
afterEach(() => service.close());

const read = <Body = List>(path: string) => accepted(olga.get<Body>(`/admin${path}`));
const newestOf = (userId: string) =>
  service.database.sqlite
    .prepare(`SELECT title, message FROM notification WHERE user_id = ? AND type = 'system_announcement'
      ORDER BY created_at DESC, id DESC`)
    .get(userId) as Pick<NotificationRecord, 'title' | 'message'> | undefined;

it.each([
  ['<img src=x onerror=a()> Berg', '<p>{userName}</p>', '<p>&lt;img src=x onerror=a()&gt; Berg</p>'],
  ['{userEmail} $& &lt;', '<p>{userName}</p>', '<p>{userEmail} $&amp; &amp;lt;</p>'],
  ['javascript:a()', '<a href="{userFirstName}">Go</a>', '<a>Go</a>'],
  [
    '" onclick="a',
    '<a href="https://a.example/{userName}">Go</a>',
    '<a href="https://a.example/&quot; onclick=&quot;a">Go</a>',
  ],
  ['Emil van Berg', '<p onclick="a()">{userLastName}<script>a()</script></p>', '<p>van Berg</p>'],
])('announces to somebody called %s, in safe markup', async (name, message, expected) => {
  service.database.sqlite.prepare(`UPDATE user SET name = ? WHERE id = 'emil'`).run(name);
  await accepted(olga.post('/admin/announcements', { title: 'For {userName}', message, channels: IN_APP }));
  expect(newestOf('emil')).toEqual({ title: `For ${name}`, message: expected });
});

it('tries an announcement on the caller alone, mails only who opted in, and refuses an empty one', async () => {
  const announcement = { title: 'News', message: '<p>Hello</p>', channels: { ...IN_APP, email: true } };
  const mailed = async () => (await read('/emails/log?status=skipped')).items.length;
  const { total } = await read('/announcements');
  await accepted(olga.post('/admin/announcements/test', announcement));
  expect([newestOf('olga')?.title, newestOf('emil'), await mailed()]).toEqual(['News', undefined, 1]);
  for (const change of [
    { message: '<p><script>a()</script></p>' },
    { channels: { ...IN_APP, inApp: false } },
  ])
    expect((await olga.post('/admin/announcements', { ...announcement, ...change })).status).toBe(400);
  expect((await read('/announcements')).total).toBe(total);

  await accepted(olga.post('/admin/announcements', announcement));
  const reach = await read<Record<string, number>>('/announcements/subscribers');
  expect([reach.inApp! > reach.email!, await mailed()]).toEqual([true, 1 + reach.email!]);
  await accepted(olga.delete(`/admin/announcements/${(await read('/announcements')).items[0]!.id}`));
  expect([(await read('/announcements')).total, newestOf('emil')?.title]).toEqual([total, 'News']);
});

it('stores repeated feedback once, and blocks its sender while it is marked as spam', async () => {
  const emil = await signIn(service, 'emil');
  const send = (title: string) =>
    emil.post<{ id: string }>('/feedback', { kind: 'other', title, details: 'A' });
  const { id } = (await send('Once')).body;
  expect((await accepted(send('Once'))).id).toBe(id);
  const { items } = await read('/feedback?kind=other&status=new');
  expect(items.map(({ title }) => title)).toEqual(['Once', 'Thank you']);

  async function sendAfter(status: string) {
    await accepted(olga.patch(`/admin/feedback/${id}`, { status }));
    return (await send('Again')).status;
  }
  expect([await sendAfter('spam'), await sendAfter('done')]).toEqual([403, 201]);
});

it('pages through all mail once, and counts it alike in the log, the totals and the cohorts', async () => {
  const statuses = new Map<string, string>();
  let rowCount = 0;
  for (let query: string | null = ''; query !== null; ) {
    const { items, nextCursor }: EmailLogPage = await read<EmailLogPage>(`/emails/log${query}`);
    for (const { id, status } of items) statuses.set(id, status);
    rowCount += items.length;
    query = nextCursor ? `?cursor=${nextCursor}` : null;
  }
  expect(statuses.size).toBe(rowCount);

  const since = '?startDate=2025-12-15T12:00:00.000Z';
  const sent = [...statuses.values()].filter((status) => status !== 'failed').length;
  expect((await read<EmailDeliverability>(`/emails/deliverability${since}`)).sent).toBe(sent);
  const { series } = await read<EmailAnalytics>(`/email-analytics${since}`);
  expect(series.reduce((sum, point) => sum + point.sent, 0)).toBe(sent);
});

it('logs what it would have sent as skipped, without the token', async () => {
  const email = 'emil@sandberg.example';
  await olga.post('/auth/request-password-reset', { email });
  const { token } = (await controlOf(service).state()).outbox[0]!;
  const { items } = await read(`/emails/log?email=${email.toUpperCase()}`);
  expect(items).toMatchObject([{ template: 'password-reset', status: 'skipped', user: { email } }]);
  expect(JSON.stringify(items)).not.toContain(token);
});
