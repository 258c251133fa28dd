// What the host hands to the runtime when it starts it, and what the runtime answers.
import { isRecord } from '@orvelle/utils/helpers/records.ts';

/**
 * The "Host" header of every call to the runtime. Calls go through a socket, so this is the name of no real
 * host.
 */
export const DRIVE_HOST = 'agent-runtime.invalid';

/** With this variable set to "1", the application's executable runs a script as plain Node. */
export const INTERPRETER_SWITCH = 'ELECTRON_RUN_AS_NODE';

/** The runtime's own variables. They are taken out of the environment that a CLI gets. */
export const RUNTIME_ENV = {
  appDataRoot: 'ORVELLE_RUNTIME_DATA_ROOT',
  socketPath: 'ORVELLE_RUNTIME_SOCKET',
  nonce: 'ORVELLE_RUNTIME_NONCE',
  productId: 'ORVELLE_RUNTIME_PRODUCT_ID',
  productName: 'ORVELLE_RUNTIME_PRODUCT_NAME',
  version: 'ORVELLE_RUNTIME_VERSION',
  background: 'ORVELLE_RUNTIME_BACKGROUND',
  appConfigPath: 'ORVELLE_RUNTIME_APP_CONFIG',
  /** Only for a terminal: the address of the product's tools. */
  appToolsUrl: 'ORVELLE_RUNTIME_APP_TOOLS_URL',
  /**
   * What the person has set as `NODE_EXTRA_CA_CERTS`. A CLI gets it under that name again, which a packaged
   * Electron removes from its own environment. See https://github.com/electron/electron/pull/41689.
   */
  extraCertificates: 'ORVELLE_RUNTIME_EXTRA_CA_CERTS',
  /** A person may set this: where CLIs are installed from, in place of the registry that the build names. */
  registryUrl: 'ORVELLE_CLI_REGISTRY',
  /** A person may set this: how long a CLI may stay silent before its run fails. */
  silenceMs: 'ORVELLE_CLI_SILENCE_MS',
} as const;

export interface RuntimeLaunchConfig {
  appDataRoot: string;
  socketPath: string;
  nonce: string;
  productId: string;
  productName: string;
  version: string;
  background: boolean;
  appConfigPath?: string;
}

/**
 * The variables for starting a runtime. Each one is set, also to an empty text, so that none is inherited
 * from the host's own environment.
 */
export const buildRuntimeEnv = (launch: RuntimeLaunchConfig): Record<string, string> => ({
  [RUNTIME_ENV.appDataRoot]: launch.appDataRoot,
  [RUNTIME_ENV.socketPath]: launch.socketPath,
  [RUNTIME_ENV.nonce]: launch.nonce,
  [RUNTIME_ENV.productId]: launch.productId,
  [RUNTIME_ENV.productName]: launch.productName,
  [RUNTIME_ENV.version]: launch.version,
  [RUNTIME_ENV.background]: launch.background ? '1' : '0',
  [RUNTIME_ENV.appConfigPath]: launch.appConfigPath ?? '',
});

export function readRuntimeEnv(env: NodeJS.ProcessEnv): RuntimeLaunchConfig {
  return {
    appDataRoot: requiredRuntimeEnv(env, 'appDataRoot'),
    socketPath: requiredRuntimeEnv(env, 'socketPath'),
    nonce: requiredRuntimeEnv(env, 'nonce'),
    productId: requiredRuntimeEnv(env, 'productId'),
    productName: requiredRuntimeEnv(env, 'productName'),
    version: requiredRuntimeEnv(env, 'version'),
    background: env[RUNTIME_ENV.background] === '1',
    appConfigPath: env[RUNTIME_ENV.appConfigPath] || undefined,
  };
}

export function requiredRuntimeEnv(env: NodeJS.ProcessEnv, key: keyof typeof RUNTIME_ENV): string {
  const value = env[RUNTIME_ENV[key]];
  if (!value) throw new Error(`${RUNTIME_ENV[key]} is not set`);
  return value;
}

/** The one message that a runtime sends to the host, once it can be called. */
export interface RuntimeReadyMessage {
  nonce: string;
  token: string;
  pid: number;
  socketPath: string;
}

export const isRuntimeReadyMessage = (message: unknown): message is RuntimeReadyMessage =>
  isRecord(message) &&
  [message.nonce, message.token, message.socketPath].every((value) => typeof value === 'string') &&
  Number.isInteger(message.pid) &&
  Number(message.pid) > 0;

/** What the runtime's "terminal" command answers: how to start a CLI in a terminal. */
export interface TerminalLaunch {
  program: string;
  args: string[];
  env: Record<string, string>;
  cwd: string;
  /**
   * Holds what the CLI has to read but other programs must not see in its arguments. It is
   * deleted when the CLI has ended.
   */
  privateFolder: string;
}

export type TerminalAnswer = TerminalLaunch | { error: string };
