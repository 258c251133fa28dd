/** A started or adopted runtime. */
export interface RuntimeFork {
  socketPath: string;
  /** "detach" lets the runtime outlive this process. */
  shutdown(policy: 'detach' | 'kill'): Promise<void>;
}

/** The library that the host shares with the runtime. `Secrets` is its secret store, which the host only hands back. */
export interface AgentCore<Secrets = unknown> {
  /** The scope of servers registered on this device. */
  LOCAL_SCOPE: string;
  configureDesktopBrand(): void;
  openRuntimeState(root: string): { removeMcpServer(scope: string, name: string): void };
  /** Writes a master key to disk where there is none. */
  openRuntimeSecrets(root: string): Secrets;
  deleteMcpEnv(secrets: Secrets, scope: string, name: string): void;
}

/** What the application's start and end ask of the local agent host. */
export interface AgentHost {
  core: AgentCore;
  startRuntimeForLogin(productId: string): Promise<RuntimeFork>;
  /** Never rejects. */
  adoptRuntimeIfServing(readStoredToken: () => string | null): Promise<void>;
  setBackgroundConsentReader(read: () => boolean): void;
  shutdownRuntimeForQuit(): void;
  terminalManager(): { shutdown(): void };
}

/** Absent: this build ships without the local agent runtime. */
export const agentHost = undefined as AgentHost | undefined;

/** Runs at quit and again when the window is gone; the second time nothing is left to stop. */
export function stopLocalAgents() {
  agentHost?.shutdownRuntimeForQuit();
  agentHost?.terminalManager().shutdown();
}
