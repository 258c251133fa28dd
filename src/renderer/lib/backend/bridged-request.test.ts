import { expect, it } from 'vitest';
import { toBackendRequest } from './bridged-request.ts';

it('sends a text at once, since a page that is being loaded again has no time to read it first', async () => {
  const body = '{"handle":"nora"}';
  const request = new Request('http://service/api/profile?a=b', { method: 'PATCH', body });
  request.text = () => new Promise(() => {});
  expect(await toBackendRequest(request, body)).toMatchObject({
    method: 'PATCH',
    path: '/api/profile?a=b',
    body,
  });
});
