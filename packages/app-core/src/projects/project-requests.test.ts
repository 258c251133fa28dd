import { expect, it } from 'vitest';
import type { ApiRoutes } from '../api/api-routes.ts';
import { createApiClient } from '../api/create-api-client.ts';
import { sendProjectCreate } from './project-requests.ts';

it.each([
  [201, '{"project":{"id":"a1"}}', { outcome: 'ok', projectId: 'a1' }],
  [201, '{"project":{"id":7}}', { outcome: 'ok', projectId: null }],
  [200, '<html>', { outcome: 'ok', projectId: null }],
  [400, '{"error":"PROJECT_LIMIT"}', { outcome: 'refused', key: 'project_limit' }],
  [404, '{"error":"LAST_PROJECT"}', { outcome: 'refused', key: 'last_project' }],
  [404, '<html>', { outcome: 'refused', key: 'not_found' }],
  [403, '{"error":"constructor"}', { outcome: 'failed' }],
])('reads %i %s', async (status, body, result) => {
  const api = createApiClient<ApiRoutes>(
    'https://service.example/api',
    async () => new Response(body, { status }),
  );
  expect(await sendProjectCreate(api, 'Cabin')).toEqual(result);
});
