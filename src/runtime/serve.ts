import { createServer } from 'node:http';
import { join } from 'node:path';
import { type RuntimeReadyMessage, readRuntimeEnv } from '@orvelle/agent-core/runtime-launch.ts';
import { APP_CONFIG_NAME } from '@orvelle/agent-core/runtime-paths.ts';
import { mintToken } from '@orvelle/agent-core/secret-token.ts';
import { chatRoutes } from './api/chat-routes.ts';
import { cliRoutes } from './api/cli-routes.ts';
import { healthRoutes } from './api/health-routes.ts';
import { createRouter } from './api/router.ts';
import { runRoutes } from './api/run-routes.ts';
import { listenOnSocket } from './api/socket.ts';
import { workspaceRoutes } from './api/workspace-routes.ts';
import { openChatStore } from './chat-store.ts';
import { openCatalogs } from './clis/catalog.ts';
import { endAllClis } from './clis/cli-process.ts';
import { createRuns } from './runs/runs.ts';
import { stagedConfigReader } from './staged-config.ts';

/** Serves the local API until a signal ends it. */
export async function serve() {
  const launch = readRuntimeEnv(process.env);
  const { appDataRoot, socketPath, nonce } = launch;
  const readConfig = stagedConfigReader(launch.appConfigPath ?? join(appDataRoot, APP_CONFIG_NAME));

  const chats = openChatStore(appDataRoot);
  const catalogOf = openCatalogs(appDataRoot);
  const runs = createRuns({ dataRoot: appDataRoot, chats, catalogOf });
  const routes = {
    ...healthRoutes(launch, readConfig, runs.count),
    ...cliRoutes(appDataRoot, readConfig, catalogOf),
    ...runRoutes(appDataRoot, readConfig, runs, catalogOf),
    ...chatRoutes(readConfig, chats, runs),
    ...workspaceRoutes(appDataRoot, readConfig),
  };

  const token = mintToken();
  const stopListening = await listenOnSocket(createServer(createRouter(token, routes)), socketPath);
  process.on('exit', stopListening);

  // When the host quits, it does not wait until this is done.
  async function stop() {
    stopListening();
    runs.stopAll();
    await endAllClis();
    process.exit(0);
  }
  for (const signal of ['SIGTERM', 'SIGINT', 'SIGHUP']) process.on(signal, stop);

  await announce({ nonce, token, pid: process.pid, socketPath });
}

/** Rejects if the host does not hear it. Without the token nobody could ever reach this runtime. */
const announce = (message: RuntimeReadyMessage) =>
  new Promise<void>((resolve, reject) => {
    const fail = () => reject(new Error('the ready message could not be delivered'));
    if (!process.send || !process.connected) return fail();
    process.send(message, (error: Error | null) => (error ? fail() : resolve()));
  });
