import { publishDataRefresh } from '@orvelle/app-core/data-refresh/data-refresh.ts';
import { testHolding } from '@orvelle/app-core/wealth/holdings/test-holding.ts';
import type { HoldingStatus } from '@orvelle/wealth/vocab/record.ts';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import { createTestHost } from '../test-host.tsx';
import { HOLDINGS_QUERY_KEY } from './holdings-reads.ts';
import { useHoldings } from './use-holdings.ts';

afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

/** Each letter is a holding. */
const pageOf = (names: string, nextCursor: string | null = null) => ({
  items: [...names].map((name) => testHolding(name)),
  nextCursor,
  baseCurrency: 'EUR',
  hasArchived: true,
});

const refusal = (error: string) => Response.json({ error }, { status: 500 });

/** The service answers each request only when the test says so. */
function setUp(seed: ReturnType<typeof pageOf>) {
  const waiting: { asked: string; answer(result: unknown): void }[] = [];
  const host = createTestHost({
    answer: ({ query }) =>
      new Promise((answer) =>
        waiting.push({ asked: `${query.get('status')} ${query.get('cursor')}`, answer }),
      ),
  });
  const initial = { ...seed, today: '2026-03-01' };
  const routeKey = [...HOLDINGS_QUERY_KEY, renderHook(host.host.useWorkspace).result.current.key];
  host.queryClient.setQueryData(routeKey, initial);

  const mount = () =>
    renderHook((status: HoldingStatus) => useHoldings(initial, status), {
      wrapper: host.wrapper,
      initialProps: 'ACTIVE',
    });
  async function request(asked: string) {
    await waitFor(() => expect(waiting[0]?.asked).toBe(asked));
    const { answer } = waiting.shift()!;
    return (result: unknown) => act(async () => answer(result));
  }
  const serve = async (asked: string, result: unknown) => (await request(asked))(result);
  return { ...host, routeKey, mount, request, serve };
}

type Mounted = ReturnType<ReturnType<typeof setUp>['mount']>;

const shows = ({ result }: Mounted, names: string, state: Partial<Mounted['result']['current']> = {}) =>
  waitFor(() =>
    expect({ ...result.current, names: result.current.rows.map(({ name }) => name).join('') }).toMatchObject({
      names,
      ...state,
    }),
  );

const signal = () => act(() => publishDataRefresh(['wealth']));

it('fills in page by page, but swaps a re-read in whole and keeps every row when that fails', async () => {
  const { mount, serve, request } = setUp(pageOf('a', '2'));
  const list = mount();
  await shows(list, 'a', { complete: false });
  await serve('ACTIVE 2', pageOf('b', '3'));
  await shows(list, 'ab', { complete: false });
  await serve('ACTIVE 3', pageOf('c'));
  await shows(list, 'abc', { complete: true, isLoading: false });

  signal();
  await serve('ACTIVE null', pageOf('A', '2'));
  await serve('ACTIVE 2', refusal('wealth.errors.of_a_newer_service'));
  await shows(list, 'abc', { complete: true, error: 'wealth.holdings.load_failed' });

  signal();
  await serve('ACTIVE null', pageOf('A', '2'));
  const answerLast = await request('ACTIVE 2');
  await shows(list, 'abc');
  await answerLast(pageOf('B'));
  await shows(list, 'AB', { error: null });
});

it('reads a fresh seed not at all, and a stale one at once, on the day of that read', async () => {
  const { mount, serve, requests, queryClient, routeKey } = setUp(pageOf('a'));
  const first = mount();
  await shows(first, 'a', { isLoading: false, today: '2026-03-01' });
  expect(requests).toEqual([]);
  first.unmount();

  await queryClient.invalidateQueries({ queryKey: routeKey });
  vi.setSystemTime('2031-05-06T23:30:00Z');
  const second = mount();
  await serve('ACTIVE null', pageOf('b'));
  await shows(second, 'b', { today: '2031-05-06' });
  expect(queryClient.getQueryData(routeKey)).toMatchObject(pageOf('b'));
});

it('drops the late answer of a read that a newer one replaced, or that another workspace asked', async () => {
  const { mount, serve, request, switchWorkspace } = setUp(pageOf('a'));
  const list = mount();
  signal();
  const answerHome = await request('ACTIVE null');
  act(() => switchWorkspace('firm'));
  expect(list.result.current).toMatchObject({ rows: [], hasLoadedOnce: false, isLoading: true });

  const answerFirst = await request('ACTIVE null');
  signal();
  await serve('ACTIVE null', pageOf('n'));
  await shows(list, 'n');
  await answerFirst(pageOf('o'));
  await answerHome(pageOf('h'));
  await shows(list, 'n', { isLoading: false });
});

it('reads each slice afresh, and falls back on what the device kept of that slice alone', async () => {
  const { mount, serve, request } = setUp(pageOf('a'));
  const list = mount();
  list.rerender('ARCHIVED');
  await serve('ARCHIVED null', refusal('wealth.errors.not_found'));
  await shows(list, '', { error: 'wealth.errors.not_found', cachedAsOf: null, hasLoadedOnce: true });

  list.rerender('ACTIVE');
  expect(list.result.current).toMatchObject({ rows: [], hasLoadedOnce: false, error: null });
  await serve('ACTIVE null', new Response('<html>'));
  await shows(list, 'a', { cachedAsOf: expect.any(String) });

  signal();
  const answerRetry = await request('ACTIVE null');
  await shows(list, 'a', { isLoading: true });
  await answerRetry(pageOf('b'));
  await shows(list, 'b', { cachedAsOf: null, error: null });
});

it('stops at the tenth request, and does not keep half a book', async () => {
  const { mount, serve, host } = setUp(pageOf('a', '1'));
  const list = mount();
  for (let page = 1; page <= 10; page++) await serve(`ACTIVE ${page}`, pageOf('b', String(page + 1)));
  await shows(list, `a${'b'.repeat(10)}`, { complete: false, isLoading: false });
  expect(host.storage.keys()).toEqual([]);
});
