import type { NotificationRecord } from '@orvelle/app-core/seams/notifications-seam.ts';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { type Service, startService } from '../service.ts';
import { controlOf, signIn, type TestClient } from '../test-client.ts';

let service: Service;
let nora: TestClient;
beforeEach(async () => {
  service = await startService({ control: true });
  nora = await signIn(service);
});
afterEach(() => service.close());

const page = async (query = '') =>
  (await nora.get<{ items: NotificationRecord[]; total: number }>(`/notifications${query}`)).body;
const unseen = async () => (await nora.get<{ count: number }>('/notifications/unseen-count')).body.count;

it('pages through all of them, newest first', async () => {
  const [first, second] = [await page(), await page('?limit=20&offset=20')];
  const moments = [...first.items, ...second.items].map(({ createdAt }) => createdAt);
  expect(first.items).toHaveLength(20);
  expect(new Set(moments).size).toBe(first.total);
  expect(moments).toEqual(moments.toSorted().reverse());
  expect((await nora.get('/notifications?limit=-1')).status).toBe(400);
});

it('follows one from its arrival to its removal', async () => {
  await controlOf(service).order('notify', { person: 'nora', title: 'Hello', message: '<p>News</p>' });
  const [arrived] = (await page()).items;
  const path = `/notifications/${arrived?.id}`;
  expect(arrived).toMatchObject({ title: 'Hello', message: '<p>News</p>', link: null, seen: false });
  expect(await unseen()).toBe(3);

  await nora.post('/notifications/mark-seen', { ids: [arrived?.id] });
  expect((await nora.get(path)).body).toEqual({ ...arrived, seen: true });
  expect(await unseen()).toBe(2);

  expect(
    [await nora.delete(path), await nora.delete(path), await nora.get(path)].map(({ status }) => status),
  ).toEqual([200, 404, 404]);
});

it('keeps them from everybody else', async () => {
  const before = await page();
  const id = before.items[0]?.id;
  const jonas = await signIn(service, 'jonas');
  expect((await jonas.get(`/notifications/${id}`)).status).toBe(404);
  await jonas.delete(`/notifications/${id}`);
  for (const ids of [[id], 'all']) await jonas.post('/notifications/mark-seen', { ids });
  expect(await page()).toEqual(before);
});
