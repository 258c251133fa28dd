import { randomInt } from 'node:crypto';
import { once } from 'node:events';
import { get, type IncomingMessage } from 'node:http';
import { createServer } from 'node:net';
import { createInterface } from 'node:readline';
import { fieldsOf } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';
import type { Watcher } from './acp.ts';

/**
 * Picks a port for OpenCode, which does not tell the one that it picks by itself. OpenCode takes seconds
 * until it listens. So the port is none of those that the system hands out meanwhile to other connections.
 */
export async function freePort(): Promise<number> {
  const port = randomInt(20_000, 32_000);
  const server = createServer();
  const isFree = await once(server.listen(port, '127.0.0.1'), 'listening').then(
    () => true,
    () => false,
  );
  if (!isFree) return freePort();
  await once(server.close(), 'close');
  return port;
}

/**
 * Tells what OpenCode leaves out of the Agent Client Protocol: that it asks its model again after a broken
 * connection, and that a message is only its own summary of a full window. It says so in the events of its
 * HTTP API. See https://opencode.ai/docs/server/#events. They end when OpenCode does.
 */
export async function watchEvents(port: number, password: string, watcher: Watcher) {
  const asked = get(`http://127.0.0.1:${port}/global/event`, { auth: `opencode:${password}`, agent: false });
  const [events]: IncomingMessage[] = await once(asked, 'response');
  events!.on('error', () => {});
  let isRetrying = false;
  for await (const line of createInterface({ input: events! })) {
    const { type, properties } = fieldsOf(fieldsOf(safeJson(line.replace(/^data: /, ''))).payload);
    const { status, info } = fieldsOf(properties);
    const { id, summary } = fieldsOf(info);
    if (type === 'message.updated' && summary === true && typeof id === 'string') watcher.hide(id);
    if (type !== 'session.status') continue;
    // OpenCode waits before it asks again, and is "busy" from then on. By that time the last pieces of the
    // broken answer have come too, so these are withdrawn as well.
    const { type: state } = fieldsOf(status);
    if (state === 'retry' || isRetrying) watcher.retry();
    isRetrying = state === 'retry';
  }
}
