import { expect, it } from 'vitest';
import { makeProjectWrite } from './project-requests.ts';

it.each([
  [201, '{"project":{"id":"a1"}}', { outcome: 'ok', projectId: 'a1' }],
  [201, '{"project":{"id":7}}', { outcome: 'ok', projectId: null }],
  [200, '<html>', { outcome: 'ok', projectId: null }],
  [400, '{"error":"PROJECT_LIMIT"}', { outcome: 'refused', key: 'project_limit' }],
  [404, '{"error":"LAST_PROJECT"}', { outcome: 'refused', key: 'last_project' }],
  [404, '<html>', { outcome: 'refused', key: 'not_found' }],
  [403, '{"error":"constructor"}', { outcome: 'failed' }],
])('reads %i %s', async (status, body, result) => {
  const send = async () => new Response(body, { status });
  expect(await makeProjectWrite(send, async () => false)).toEqual(result);
});
