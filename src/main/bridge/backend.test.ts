import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { app } from 'electron';
import { expect, it, onTestFinished, vi } from 'vitest';
import { backendCalls, finishChanges } from './backend.ts';

it.each([
  ['PATCH', 1],
  ['GET', 0],
])('ends the application after the answer to a last %s: %d', async (method, waits) => {
  const exit = vi.spyOn(app, 'exit').mockImplementation(() => {});
  const server = createServer();
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => server.close().closeAllConnections());
  const url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`;
  const answer = backendCalls['backend:request'].run(
    { url, init: { method, path: '/api/x', headers: {} } },
    null as never,
  );
  const [, response] = (await once(server, 'request')) as [unknown, ServerResponse];

  const willQuit = { preventDefault: vi.fn(), defaultPrevented: false };
  finishChanges(willQuit);
  expect(willQuit.preventDefault).toHaveBeenCalledTimes(waits);
  expect(exit).not.toHaveBeenCalled();
  response.end('{}');
  await answer;
  await expect.poll(() => exit.mock.calls.length).toBe(waits);
});
