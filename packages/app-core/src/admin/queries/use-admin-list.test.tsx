import { QueryClient, QueryClientProvider } from '@tanstack/react-query';
import { act, cleanup, renderHook, waitFor } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import type { ApiRoutes } from '../../api/api-routes.ts';
import { createApiClient } from '../../api/create-api-client.ts';
import { withSeams } from '../../seams/test-seams.tsx';
import { useAdminAnnouncements } from './announcements.ts';
import { useAdminApiKeys } from './api-keys.ts';
import { useAdminAuditLogs } from './audit-logs.ts';
import { useAdminBillingLogs } from './billing-logs.ts';
import { type AdminListQuery, filterKey } from './list-query.ts';
import { useAdminOrganizations } from './organizations.ts';
import type { AdminListState } from './use-admin-list.ts';
import { useAdminUsers } from './users.ts';

afterEach(cleanup);

const HOOKS = {
  users: useAdminUsers,
  organizations: useAdminOrganizations,
  'api-keys': useAdminApiKeys,
  'audit-logs': useAdminAuditLogs,
  'billing-logs': useAdminBillingLogs,
  announcements: useAdminAnnouncements,
};

type Filters = Partial<AdminListQuery>;

function mount(resource: keyof typeof HOOKS, filters: Filters = {}) {
  const requests: { url: URL; resolve(response: Response): void }[] = [];
  const client = createApiClient<ApiRoutes>(
    'https://service.example',
    (url) => new Promise((resolve) => requests.push({ url: new URL(String(url)), resolve })),
  );
  const admin = { id: 'olga', email: 'olga@example.com', name: 'Olga' };
  const Seams = withSeams({ api: { client, baseUrl: '' }, identity: { useUser: () => admin } });
  const cache = new QueryClient({ defaultOptions: { queries: { retry: false, staleTime: Infinity } } });
  const useList: (query: AdminListQuery) => AdminListState<{ id: string }> = HOOKS[resource];
  const hook = renderHook((held: Filters) => useList({ pageSize: 25, pageIndex: 2, ...held }), {
    initialProps: filters,
    wrapper: ({ children }) => (
      <QueryClientProvider client={cache}>
        <Seams>{children}</Seams>
      </QueryClientProvider>
    ),
  });
  const queries = () => cache.getQueryCache().getAll();
  return { ...hook, requests, admin, queries };
}

const usersPage = (id: string) => Response.json({ users: [{ id }], total: 1 });

it.each<[keyof typeof HOOKS, Filters, object]>([
  ['users', { status: 'all', role: 'all', search: 'no field', sortOrder: 'asc' }, {}],
  [
    'users',
    { status: 'active', role: 'admin', sortBy: 'name', search: '', searchField: 'name' },
    {
      filterField: 'banned',
      filterValue: 'false',
      filterOperator: 'eq',
      role: 'admin',
      sortBy: 'name',
      sortOrder: 'desc',
    },
  ],
  ['users', { status: 'banned' }, { filterField: 'banned', filterValue: 'true', filterOperator: 'eq' }],
  [
    'organizations',
    { search: 'A & B', searchField: 'name', sortBy: 'name' },
    { searchValue: 'A & B', searchField: 'name', searchOperator: 'contains' },
  ],
  ['api-keys', { sortBy: 'name' }, {}],
  ['api-keys', { sortBy: 'name', sortOrder: 'asc' }, { sortBy: 'name', sortOrder: 'asc' }],
  ['audit-logs', { action: 'all', entityType: 'all', sortBy: 'action' }, { sortBy: 'action' }],
  [
    'audit-logs',
    { action: 'user.banned', entityType: 'user' },
    { action: 'user.banned', entityType: 'user' },
  ],
  ['billing-logs', { type: 'all', entityType: 'all', entityId: '' }, {}],
  ['billing-logs', { type: 'usage', entityId: 'nora' }, { type: 'usage', entityId: 'nora' }],
  ['announcements', { search: 'a', searchField: 'title' }, {}],
])('asks for %s with %j', (resource, filters, sent) => {
  const { url } = mount(resource, filters).requests[0]!;
  expect(url.pathname).toBe(`/admin/${resource}`);
  expect(Object.fromEntries(url.searchParams)).toEqual({ limit: '25', offset: '50', ...sent });
});

it.each([
  ['organizations', 'organizations', { logo: null, createdAt: '' }],
  ['api-keys', 'keys', { lastRequest: null }],
  ['audit-logs', 'logs', { metadata: null, entityName: null, impersonator: null }],
  ['billing-logs', 'logs', { metadata: null, entityEmail: null, stripeInvoiceId: null }],
  ['announcements', 'items', { createdBy: null }],
] as const)(
  'finds the rows of %s under "%s", and fills in what they lack',
  async (resource, list, filled) => {
    const { result, requests } = mount(resource);
    requests[0]!.resolve(Response.json({ [list]: [{ id: 'a', metadata: ['no record'] }], total: 51 }));
    await waitFor(() => expect(result.current).toMatchObject({ rows: [{ id: 'a', ...filled }], total: 51 }));
  },
);

it('keys filters in any order alike, and lets no typed text pose as another filter', () => {
  expect(filterKey({ role: 'all', limit: '25', search: '', sortBy: undefined })).toBe('limit=25&role=all');
  expect(filterKey({ search: 'a&status=banned' })).not.toBe(filterKey({ search: 'a', status: 'banned' }));
});

it('keeps each answer to the filters and the admin it was read for', async () => {
  const { result, rerender, requests, admin, queries } = mount('users', { status: 'all' });
  expect(queries()[0]!.queryKey.join(' ')).toBe('scope olga - - admin users limit=25&offset=50&status=all');
  rerender({ status: 'banned' });
  requests[1]!.resolve(usersPage('banned'));
  await waitFor(() => expect(result.current.rows).toMatchObject([{ id: 'banned' }]));
  requests[0]!.resolve(usersPage('from before'));

  rerender({ status: 'all' });
  requests[2]!.resolve(usersPage('anybody'));
  await waitFor(() => expect(result.current.rows).toMatchObject([{ id: 'anybody' }]));
  rerender({ status: 'banned' });
  expect(result.current.rows).toMatchObject([{ id: 'banned' }]);
  expect(requests).toHaveLength(3);

  admin.id = 'another';
  rerender({ status: 'all' });
  expect(result.current).toMatchObject({ rows: [], total: 0, isLoading: true });
});

it.each([
  ['answered 403', () => new Response(null, { status: 403 })],
  ['answered an error body', () => Response.json({ error: 'no' })],
  ['answered an error body', () => new Response('{"users":[')],
])('fails with "%s", and reports it only while it holds no rows', async (message, refusal) => {
  const { result, requests, queries } = mount('users');
  async function readAgain(response: Response, status: string) {
    act(() => void result.current.refetch());
    await waitFor(() => expect(result.current.isFetching).toBe(true));
    requests.at(-1)!.resolve(response);
    await waitFor(() => expect(result.current.isFetching).toBe(false));
    expect(queries()[0]!.state.status).toBe(status);
  }

  requests[0]!.resolve(refusal());
  await waitFor(() => expect(result.current).toMatchObject({ isFailed: true, isLoading: false }));
  expect(queries()[0]!.state.error?.message).toBe(`GET /admin/users ${message}`);

  await readAgain(usersPage('nora'), 'success');
  await readAgain(refusal(), 'error');
  expect(result.current).toMatchObject({ rows: [{ id: 'nora' }], isFailed: false });
});
