import { expect, it } from 'vitest';
import type { ApiRoutes } from '../../api/api-routes.ts';
import { createApiClient } from '../../api/create-api-client.ts';
import { readActiveHoldings } from './read-holdings.ts';

it.each([
  { pages: 1, count: 1 },
  { pages: 10, count: 10 },
  { pages: 11, count: undefined },
  { pages: 3, refusedPage: 2, count: undefined },
])('gives a picker the whole book or nothing: %j', async ({ pages, refusedPage, count }) => {
  const api = createApiClient<ApiRoutes>('https://service.test', async (input) => {
    const page = Number(new URL(String(input)).searchParams.get('cursor') ?? 1);
    if (page === refusedPage) return new Response(null, { status: 500 });
    return Response.json({ items: [{ id: page }], ...(page < pages && { nextCursor: String(page + 1) }) });
  });
  expect((await readActiveHoldings(api))?.length).toBe(count);
});
