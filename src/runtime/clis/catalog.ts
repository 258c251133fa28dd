import { setTimeout as sleep } from 'node:timers/promises';
import { messageOf } from '@orvelle/agent-core/message-of.ts';
import { openRuntimeState } from '@orvelle/agent-core/runtime-state.ts';
import { DESKTOP_CLI_IDS, type DesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';
import type {
  AuthHealth,
  LocalCliCatalogEntry,
  LocalCliConnectResult,
  LocalCliTool,
} from '@orvelle/runner-protocol/local-api.ts';
import { scratchFolder } from '../run-folder.ts';
import type { Adapter, Cli } from './adapter.ts';
import { ADAPTERS } from './adapters.ts';
import { askOnce } from './ask-once.ts';
import { answerLimit } from './cli-process.ts';
import { type CliOwner, locateCli, notInstalled, ownProgram } from './locate.ts';

const SIGN_IN_KEPT_MS = 4_000;
const TRIAL_KEPT_MS = 10_000;
const MODELS_KEPT_MS = 60_000;
/** The picker's list does not wait longer for a slow probe. */
const LISTING_WAIT_MS = 1_500;
/**
 * Longer than the slowest CLI takes at its first start. A CLI that hangs
 * must not hold up the list of the others.
 */
const CATALOG_WAIT_MS = 12_000;
/**
 * All CLIs take all files: one that a CLI can't read itself goes into the run's folder, or
 * the model is told that it is unreadable.
 */
const TAKES_FILES = { images: true, documents: true };

type Catalog = ReturnType<typeof createCatalog>;

/** Finds the catalog of the person whom the configuration names. Each has sign-ins of their own. */
export type CatalogOf = (config: CliOwner | null) => Catalog;

export function openCatalogs(dataRoot: string): CatalogOf {
  const catalogs = new Map<string | undefined, Catalog>();
  return (config) => {
    const owner = config?.cliOwner;
    const catalog = catalogs.get(owner) ?? createCatalog(dataRoot, { cliOwner: owner });
    catalogs.set(owner, catalog);
    return catalog;
  };
}

/** What is known of a person's CLIs on this machine. */
function createCatalog(dataRoot: string, owner: CliOwner) {
  const { connections } = openRuntimeState(dataRoot);
  const connectionOf = (id: DesktopCliId) => (owner.cliOwner ? `${owner.cliOwner}/${id}` : id);
  const locate = (id: DesktopCliId) => locateCli(dataRoot, id, scratchFolder(dataRoot), owner);
  const signIn = sharedProbe(SIGN_IN_KEPT_MS, (adapter, cli) => adapter.isSignedIn(cli));
  const models = sharedProbe(MODELS_KEPT_MS, (adapter, cli) => adapter.models(cli));
  const defaultModel = sharedProbe(MODELS_KEPT_MS, async (adapter, cli) => adapter.defaultModel?.(cli));
  /**
   * CLIs that were refused by their own account. They may go on saying that they are signed in, since they
   * only look whether there is a login. So one of these has to give an answer before it counts as signed in
   * again.
   */
  const refused = new Set<DesktopCliId>();
  const trial = sharedProbe(TRIAL_KEPT_MS, async (adapter, cli) => {
    try {
      const model = await adapter.defaultModel?.(cli);
      await askOnce(adapter, cli, { model, prompt: 'Reply with "ok".', instructions: 'Use no tools.' });
      return true;
    } catch {
      return false;
    }
  });
  const lastHealth = new Map<DesktopCliId, AuthHealth>();
  /** CLIs that did not answer in time for the last listing. The next one waits less for them. */
  const hanging = new Set<DesktopCliId>();

  async function healthOf(id: DesktopCliId, cli: Cli | undefined, keptMs?: number) {
    let isSignedIn = cli && (await signIn(id, cli, keptMs).catch(() => undefined));
    if (cli && isSignedIn && refused.has(id)) {
      isSignedIn = await trial(id, cli);
      if (isSignedIn) refused.delete(id);
    }
    const health = isSignedIn === undefined ? 'unknown' : isSignedIn ? 'healthy' : 'needs-reauth';
    lastHealth.set(id, health);
    if (health !== 'unknown') hanging.delete(id);
    return health;
  }

  async function entry(toolId: DesktopCliId): Promise<LocalCliCatalogEntry> {
    const cli = locate(toolId);
    const tooLate = sleep(hanging.has(toolId) ? LISTING_WAIT_MS : CATALOG_WAIT_MS, null, { ref: false });
    const health = await Promise.race([healthOf(toolId, cli), tooLate]);
    if (health === null) hanging.add(toolId);
    return {
      toolId,
      displayName: ADAPTERS[toolId].displayName,
      installed: Boolean(cli),
      authenticated: (health ?? lastHealth.get(toolId)) === 'healthy',
      connected: Boolean(connections.get(connectionOf(toolId))),
      signedOut: lastHealth.get(toolId) === 'needs-reauth',
      managed: Boolean(cli) && (!ownProgram(toolId) || owner.cliOwner !== undefined),
      ...TAKES_FILES,
    };
  }

  async function connectedTool(toolId: DesktopCliId): Promise<LocalCliTool> {
    await Promise.race([healthOf(toolId, locate(toolId)), sleep(LISTING_WAIT_MS)]);
    return { toolId, authHealth: lastHealth.get(toolId) ?? 'unknown', ...TAKES_FILES };
  }

  async function listModels(id: DesktopCliId) {
    const cli = locate(id);
    return cli ? models(id, cli) : [];
  }

  return {
    entries: () => Promise.all(DESKTOP_CLI_IDS.map(entry)),
    connected: () =>
      Promise.all(DESKTOP_CLI_IDS.filter((id) => connections.get(connectionOf(id))).map(connectedTool)),

    async connect(id: DesktopCliId): Promise<LocalCliConnectResult> {
      const cli = locate(id);
      if (!cli) return { status: 'not-installed', guidance: notInstalled(id) };
      const authHealth = await healthOf(id, cli, 0);
      if (authHealth === 'needs-reauth') return { status: 'needs-login' };
      if (authHealth === 'unknown')
        return { status: 'failed', reason: 'The CLI did not say whether it is signed in' };
      try {
        connections.set(connectionOf(id), { connectedAt: Date.now() });
      } catch (error) {
        return { status: 'failed', reason: messageOf(error) };
      }
      return { status: 'connected', authHealth };
    },

    models: listModels,

    /** Told after each turn, which shows better than any question whether the CLI is signed in. */
    noteSignIn(id: DesktopCliId, isSignedIn: boolean) {
      if (isSignedIn) refused.delete(id);
      else refused.add(id);
      lastHealth.set(id, isSignedIn ? 'healthy' : 'needs-reauth');
    },

    /**
     * The model to name when none was chosen, or undefined to leave that to the CLI. The chat's default CLI
     * is that of the device, so somebody may get here who has no model in it, and whose words would go to
     * strangers.
     */
    async defaultModel(id: DesktopCliId) {
      const cli = locate(id);
      if (!cli || !ADAPTERS[id].defaultModel) return undefined;
      const model = await defaultModel(id, cli);
      if (model) return model;
      const name = ADAPTERS[id].displayName;
      throw new Error(`You have no model of your own in ${name}. Pick a model for this chat.`);
    },
  };
}

/**
 * A probe takes seconds and is asked for often, so callers share one that is running,
 * and its answer is kept for a short time.
 */
function sharedProbe<Answer>(usuallyKeptMs: number, ask: (adapter: Adapter, cli: Cli) => Promise<Answer>) {
  const probes = new Map<DesktopCliId, { path: string; answer: Promise<Answer>; answeredAt?: number }>();
  return (id: DesktopCliId, cli: Cli, keptMs = usuallyKeptMs) => {
    const last = probes.get(id);
    const isCurrent = last?.answeredAt === undefined || performance.now() - last.answeredAt < keptMs;
    if (last?.path === cli.path && isCurrent) return last.answer;

    const answer = ask(ADAPTERS[id], { ...cli, signal: answerLimit() });
    const probe: NonNullable<typeof last> = { path: cli.path, answer };
    probes.set(id, probe);
    answer.then(
      () => {
        probe.answeredAt = performance.now();
      },
      () => probes.get(id) === probe && probes.delete(id),
    );
    return answer;
  };
}
