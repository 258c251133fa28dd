import { once } from 'node:events';
import { request } from 'node:http';
import { Client } from '@modelcontextprotocol/sdk/client/index.js';
import { StreamableHTTPClientTransport } from '@modelcontextprotocol/sdk/client/streamableHttp.js';
import { expect, it, onTestFinished } from 'vitest';
import { serveSwappableToolsOverHttp } from './tool-server.ts';
import { isLoopbackMcpUrl, manifestToToolSet } from './tool-set.ts';

const inputSchema = { type: 'object', properties: { value: { type: ['string', 'null'] } }, $defs: {} };

async function serve() {
  const manifest = ['echo', 'refuse'].map((name) => ({ name, description: name, inputSchema }));
  const server = await serveSwappableToolsOverHttp(
    manifestToToolSet(manifest, 's1', async ({ name, args }) => {
      if (name === 'refuse') throw new Error('The user declined');
      return args;
    }),
  );
  onTestFinished(server.close);
  return server;
}

it('lists and calls tools, and swaps them behind the same address', async () => {
  const server = await serve();
  const client = new Client({ name: 'test', version: '1' });
  await client.connect(new StreamableHTTPClientTransport(new URL(server.url)));
  const call = (name: string) => client.callTool({ name, arguments: { value: '0.10' } });

  expect((await client.listTools()).tools[0]?.inputSchema).toEqual(inputSchema);
  expect(await call('echo')).toEqual({ content: [{ type: 'text', text: '{"value":"0.10"}' }] });
  expect(await call('refuse')).toMatchObject({ isError: true, content: [{ text: 'The user declined' }] });

  server.replaceTools({ other: { inputSchema, run: () => 'plain' } });
  expect(await call('other')).toEqual({ content: [{ type: 'text', text: 'plain' }] });
  for (const name of ['echo', 'constructor']) expect(await call(name)).toMatchObject({ isError: true });

  await server.close();
  await expect(call('other')).rejects.toThrow();
});

it('answers only who has the token and is no web page', async () => {
  const { url } = await serve();
  const { origin, pathname } = new URL(url);
  async function statusOf(path: string, headers = {}, method = 'POST') {
    const mcp = { accept: 'application/json, text/event-stream', 'content-type': 'application/json' };
    const call = request(origin + path, { method, headers: { ...mcp, ...headers }, agent: false });
    const [response] = await once(
      call.end(method === 'POST' ? '{"jsonrpc":"2.0","id":1,"method":"ping"}' : ''),
      'response',
    );
    expect(response.resume().headers).not.toHaveProperty('access-control-allow-origin');
    return response.statusCode;
  }

  expect(await statusOf(pathname)).toBe(200);
  expect(await statusOf('/mcp', { authorization: `Bearer ${pathname.split('/').at(-1)}` })).toBe(200);
  expect(await statusOf('/mcp')).toBe(404);
  expect(await statusOf(`${pathname}0`)).toBe(404);
  expect(await statusOf(pathname, { host: 'rebound.example' })).toBe(403);
  expect(await statusOf(pathname, { origin })).toBe(403);
  expect(await statusOf(pathname, {}, 'GET')).toBe(405);
});

it.each([
  ['http://127.0.0.1:80/mcp', true],
  ['http://[::1]/', true],
  ['http://127.0.0.1.evil.example/', false],
  ['http://127.0.0.1@evil.example/', false],
  ['no address', false],
])('takes %s for loopback: %s', (url, expected) => {
  expect(isLoopbackMcpUrl(url)).toBe(expected);
});
