import { expect, it } from 'vitest';
import { BridgeValidationError } from '../ipc-guards.ts';
import { changesActiveOrganization } from './active-organization.ts';
import { pinBackendRequest, pinBackendUpload } from './backend-request.ts';
import { backendRequestTimeoutMs } from './backend-transport.ts';

const ORIGIN = 'https://service.example';
const request = (change: object) =>
  pinBackendRequest({ method: 'POST', path: '/api', headers: {}, ...change }, ORIGIN, 'op');
const upload = (file: object) =>
  pinBackendUpload(
    { path: '/api', headers: {}, fields: {}, file: { name: 'a', type: 'image/png', ...file } },
    ORIGIN,
    'op',
  );

it.each([
  'https://other.example/api',
  '//other.example/api',
  '/\\other.example',
  '\t//other.example',
  'http://service.example/api',
  'https://service.example:8443/api',
  'https://service.example@other.example',
  'file:///etc/passwd',
])('refuses the path %j', (path) => {
  expect(() => request({ path })).toThrow(
    new BridgeValidationError('backend request path must stay on the backend origin'),
  );
});

it('pins what stays on the origin, and takes nothing else from the input', () => {
  expect(request({ path: '/a/../b?c', body: '', dispatcher: 1 })).toEqual({
    url: `${ORIGIN}/b?c`,
    init: { method: 'POST', path: '/a/../b?c', headers: {}, body: '' },
  });
  expect(request({ path: `${ORIGIN}/api` }).url).toBe(`${ORIGIN}/api`);
  expect(() => request({ path: 'https://[' })).toThrow('backend request path is not a valid path');
});

it('counts its ceilings in bytes, and includes them', () => {
  const body = 'ä'.repeat(4_194_304);
  expect(() => request({ body })).not.toThrow();
  expect(() => request({ body: `${body}a` })).toThrow('op.body exceeds the 8388608-byte limit');
  expect(() => upload({ bytes: new Uint8Array(16_777_216) })).not.toThrow();
  expect(() => upload({ bytes: new Uint8Array(16_777_217) })).toThrow(
    'op.file.bytes exceeds the 16777216-byte limit',
  );
});

it.each([
  ['/api/ai/automations/a1/run', 3_600_000],
  ['/api/ai/automations/a1/run?now=1', 3_600_000],
  ['/api/ai/automations/a/1/run', 120_000],
  ['/api/wealth/search?q=/ai/automations/a1/run', 120_000],
])('gives %s a deadline of %i ms', (path, ms) => {
  expect(backendRequestTimeoutMs(path)).toBe(ms);
});

it.each([
  ['/api/auth/organization/set-active?a=b', 200, true],
  ['/api/auth/organization/set-active', 403, false],
  ['/api/auth/organization/remove-member', 200, false],
  ['/api/auth/organization/list?next=/organization/leave', 200, false],
])('knows whether %s with %i has moved the session', (path, status, hasMoved) => {
  expect(changesActiveOrganization({ path }, status)).toBe(hasMoved);
});
