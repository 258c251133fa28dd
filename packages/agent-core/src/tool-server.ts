// Brings the MCP library with it: import it when a server is first needed.
import { once } from 'node:events';
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Server } from '@modelcontextprotocol/sdk/server/index.js';
import { StreamableHTTPServerTransport } from '@modelcontextprotocol/sdk/server/streamableHttp.js';
import { CallToolRequestSchema, ListToolsRequestSchema } from '@modelcontextprotocol/sdk/types.js';
import { messageOf } from './message-of.ts';
import { isSameSecret, mintToken } from './secret-token.ts';
import { MAX_RESULT_BYTES, type ToolSet, webToolServerName } from './tool-set.ts';

export interface ToolServer {
  /** The token at its end is the server's only guard: never log it. */
  url: string;
  /** Swaps the set behind the same address. Calls under way finish. */
  replaceTools(tools: ToolSet): void;
  /** Ends calls under way too. Never rejects. */
  close(): Promise<void>;
}

/** Serves tools on loopback over MCP, without sessions. A `port` of 0 is any free one. */
export async function serveSwappableToolsOverHttp(
  firstTools: ToolSet,
  { port = 0 }: { port?: number } = {},
  name: string = webToolServerName(),
): Promise<ToolServer> {
  let tools = firstTools;
  const token = mintToken();
  const http = createServer((request, response) => {
    const refusal = refusalOf(request, host, token);
    if (refusal) response.writeHead(refusal, refusal === 405 ? { allow: 'POST' } : {}).end();
    else
      answer(
        mcpServer(name, () => tools),
        request,
        response,
      ).catch(() => response.destroy());
  });
  await once(http.listen(port, '127.0.0.1'), 'listening');
  const host = `127.0.0.1:${(http.address() as AddressInfo).port}`;

  return {
    url: `http://${host}/mcp/${token}`,
    replaceTools(next) {
      tools = next;
    },
    close: () =>
      new Promise((resolve) => {
        http.close(() => resolve());
        http.closeAllConnections();
      }),
  };
}

function refusalOf({ url, method, headers }: IncomingMessage, host: string, token: string) {
  // A web page can reach loopback too, but only under its own host name or with an Origin.
  if (headers.host !== host || headers.origin !== undefined) return 403;
  // One CLI takes an address only as an argument, which others can read. It sends the token as a bearer.
  const hasToken =
    url === '/mcp'
      ? isSameSecret(headers.authorization, `Bearer ${token}`)
      : isSameSecret(url, `/mcp/${token}`);
  if (!hasToken) return 404;
  // Without sessions there is nothing to push, and a GET would hold an idle stream open.
  return method === 'POST' ? undefined : 405;
}

async function answer(server: Server, request: IncomingMessage, response: ServerResponse) {
  const transport = new StreamableHTTPServerTransport({ sessionIdGenerator: undefined });
  response.on('close', () => void server.close().catch(() => {}));
  await server.connect(transport);
  await transport.handleRequest(request, response);
}

function mcpServer(name: string, currentTools: () => ToolSet) {
  const server = new Server({ name, version: '1' }, { capabilities: { tools: {} } });
  server.setRequestHandler(ListToolsRequestSchema, () => ({
    tools: Object.entries(currentTools()).map(([name, { description, inputSchema }]) => ({
      name,
      description,
      inputSchema,
      _meta: { 'anthropic/maxResultSizeChars': MAX_RESULT_BYTES },
    })),
  }));
  server.setRequestHandler(CallToolRequestSchema, async ({ params }, { signal }) => {
    try {
      const tools = currentTools();
      if (!Object.hasOwn(tools, params.name)) throw new Error(`Unknown tool: ${params.name}`);
      const result = await tools[params.name]!.run(params.arguments ?? {}, signal);
      return textResult(typeof result === 'string' ? result : JSON.stringify(result ?? null));
    } catch (error) {
      return { ...textResult(messageOf(error)), isError: true };
    }
  });
  return server;
}

const textResult = (text: string) => ({ content: [{ type: 'text' as const, text }] });
