import { once } from 'node:events';
import { chmodSync, lstatSync, rmSync } from 'node:fs';
import type { Server } from 'node:http';
import { connect } from 'node:net';
import { errorCode } from '@orvelle/agent-core/json-file.ts';

/** Binds the socket or named pipe, and answers how to let go of it. */
export async function listenOnSocket(server: Server, path: string): Promise<() => void> {
  if (process.platform === 'win32') {
    await once(server.listen(path), 'listening');
    return () => void server.close();
  }
  if (await isLeftBehind(path)) rmSync(path, { force: true });
  await once(server.listen(path), 'listening');
  chmodSync(path, 0o600);
  const bound = entryAt(path)?.ino;
  // Closing removes whatever is at the path, and by then that may be the socket of a successor.
  return () => {
    if (entryAt(path)?.ino === bound) server.close();
  };
}

const entryAt = (path: string) => lstatSync(path, { throwIfNoEntry: false });

async function isLeftBehind(path: string) {
  if (!entryAt(path)) return false;
  const socket = connect(path);
  const failure = await once(socket, 'connect').catch(errorCode);
  socket.destroy();
  return failure === 'ECONNREFUSED';
}
