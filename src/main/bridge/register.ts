import { backendOrigin } from '../backend-origin.ts';
import { performBackendFetch, pinBackendRequest } from '../backend-transport.ts';
import { handle } from './handle.ts';

export function registerBridge() {
  handle(
    'backend:request',
    ([init]) => pinBackendRequest(init, backendOrigin(), 'backend:request'),
    ({ url, init }) => performBackendFetch(url, init),
  );
}
