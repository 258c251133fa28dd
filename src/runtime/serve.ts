import { createServer } from 'node:http';
import { join } from 'node:path';
import { type RuntimeReadyMessage, readRuntimeEnv } from '@orvelle/agent-core/runtime-launch.ts';
import { APP_CONFIG_NAME } from '@orvelle/agent-core/runtime-paths.ts';
import { mintToken } from '@orvelle/agent-core/secret-token.ts';
import { healthRoutes } from './api/health-routes.ts';
import { createRouter } from './api/router.ts';
import { listenOnSocket } from './api/socket.ts';
import { stagedConfigReader } from './staged-config.ts';

/** Serves the local API until a signal ends it. */
export async function serve() {
  const launch = readRuntimeEnv(process.env);
  const { appDataRoot, socketPath, nonce } = launch;
  const readConfig = stagedConfigReader(launch.appConfigPath ?? join(appDataRoot, APP_CONFIG_NAME));

  const token = mintToken();
  const server = createServer(
    createRouter(
      token,
      healthRoutes(launch, readConfig, () => 0),
    ),
  );
  const stopListening = await listenOnSocket(server, socketPath);
  process.on('exit', stopListening);
  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP']) process.on(signal, () => process.exit(0));

  await announce({ nonce, token, pid: process.pid, socketPath });
}

/** Rejects when nobody hears it: a runtime whose token is not known could never be found again. */
const announce = (message: RuntimeReadyMessage) =>
  new Promise<void>((resolve, reject) => {
    const fail = () => reject(new Error('the ready message could not be delivered'));
    if (!process.send || !process.connected) return fail();
    process.send(message, (error: Error | null) => (error ? fail() : resolve()));
  });
