// How the host and the runtime find each other.
import { isRecord } from '@orvelle/utils/helpers/records.ts';

/** The Host header of every call on the runtime's socket. The name resolves nowhere. */
export const DRIVE_HOST = 'agent-runtime.invalid';

/** Set to "1", it makes the application's executable run a script as plain Node. */
export const INTERPRETER_SWITCH = 'ELECTRON_RUN_AS_NODE';

/** No CLI inherits any of these. */
export const RUNTIME_ENV = {
  appDataRoot: 'ORVELLE_RUNTIME_DATA_ROOT',
  socketPath: 'ORVELLE_RUNTIME_SOCKET',
  nonce: 'ORVELLE_RUNTIME_NONCE',
  productId: 'ORVELLE_RUNTIME_PRODUCT_ID',
  productName: 'ORVELLE_RUNTIME_PRODUCT_NAME',
  version: 'ORVELLE_RUNTIME_VERSION',
  background: 'ORVELLE_RUNTIME_BACKGROUND',
  appConfigPath: 'ORVELLE_RUNTIME_APP_CONFIG',
  /** For a terminal: the address of the product's tools. */
  appToolsUrl: 'ORVELLE_RUNTIME_APP_TOOLS_URL',
  /** A setting: where managed installs come from, in place of the build's registry. */
  registryUrl: 'ORVELLE_CLI_REGISTRY',
  /** A setting: how long a CLI may say nothing before its turn fails. */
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

/** Sets every variable of a launch, so that none is left over from the host's own environment. */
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

/** The one message that a runtime sends on its channel, once it serves. */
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

/** What the runtime's "terminal" command answers on its channel: a CLI, ready to start in a pseudo-terminal. */
export interface TerminalLaunch {
  program: string;
  args: string[];
  env: Record<string, string>;
  cwd: string;
  /** What the CLI reads and may not stand in its arguments. It goes when the CLI has ended. */
  privateFolder: string;
}

export type TerminalAnswer = TerminalLaunch | { error: string };
