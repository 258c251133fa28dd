// Serves the product's tools to coding CLIs. The runtime has no way to the service, so the host mints a
// session there, serves its manifest on loopback and passes each call on under the person's bearer.
import { messageOf } from '@orvelle/agent-core/message-of.ts';
import { manifestToToolSet, webToolServerName } from '@orvelle/agent-core/tool-set.ts';
import type { EnsureOptions, ServedAppTools } from '../../../bridge/payloads/agents.ts';
import { isSuccess } from '../../backend/backend-call.ts';
import { log } from '../../log.ts';
import { callTool } from './tool-call.ts';
import {
  bearerFor,
  isTurnLeftBehind,
  type LaneKind,
  type ProductToolsDeps,
  type ProductToolsLane,
  postToTools,
  type ToolSession,
} from './tool-lane.ts';

const MINT_TIMEOUT_MS = 15_000;

/** A service that is down is asked once in this time, not once for each turn. */
const MINT_FAILURE_COOLDOWN_MS = 30_000;

/** Whether the pause still lasts. A clock that was set back must not draw it out. */
const isCoolingDown = (lane: ProductToolsLane) =>
  Math.abs(Date.now() - lane.lastMintFailureAt) < MINT_FAILURE_COOLDOWN_MS;

function noteFailure(lane: ProductToolsLane, what: string, error: unknown) {
  lane.lastMintFailureAt = Date.now();
  log.warn(`product-tools: ${what} (${messageOf(error)})`);
  return null;
}

export type ProductToolsServer = ReturnType<typeof createProductToolsServer>;

export function createProductToolsServer(deps: ProductToolsDeps) {
  const lanes: Record<LaneKind, ProductToolsLane> = {
    chat: { kind: 'chat', lastMintFailureAt: 0 },
    terminal: { kind: 'terminal', lastMintFailureAt: 0 },
  };
  /** Rises at each close and rescope. What was begun under an older number is dropped when it is done. */
  let generation = 0;

  /**
   * Sees to it that the lane's tools are served, and answers their address. Null when there is nothing to
   * serve: a chat then runs without the tools. Never rejects.
   */
  function ensure(kind: LaneKind = 'chat', options: EnsureOptions = {}): Promise<ServedAppTools | null> {
    const lane = lanes[kind];
    const isFresh = options.fresh === true;
    const underWay = lane.ensuring;
    // Callers at the same time share one answer. Two kinds wait for it and then ask again: one that wants a
    // fresh session, while the answer under way may keep the old one, and one that comes after a switch of
    // workspace or person, of which that answer knows nothing.
    if (underWay && ((isFresh && !underWay.isFresh) || underWay.generation !== generation))
      return underWay.answer.then(() => ensure(kind, options));
    lane.ensuring ??= {
      isFresh,
      answer: resolveServe(lane, isFresh)
        .catch((error) => noteFailure(lane, 'not serving app tools', error))
        .finally(() => delete lane.ensuring),
      generation, // read last, since `resolveServe` may have raised it
    };
    return lane.ensuring.answer;
  }

  /** The page calls this before each turn of a chat. The turn may act only in the books that are open now. */
  function beginTurn(options?: EnsureOptions) {
    // A turn that was left behind may still run. Its address must not come back to life with the new turn.
    if (isTurnLeftBehind(lanes.chat, deps)) {
      void lanes.chat.listener?.handle.close();
      lanes.chat.listener = lanes.chat.installed = undefined;
    }
    lanes.chat.turn = { projectId: deps.activeProject(), isRescoped: false };
    return ensure('chat', options);
  }

  async function resolveServe(lane: ProductToolsLane, isFresh: boolean) {
    if (!deps.enabled()) return null;
    if (Object.values(lanes).some((each) => each.listener && !bearerFor(each, deps))) await close();
    const token = deps.token();
    if (!token || lane.session?.projectId !== deps.activeProject()) delete lane.session;
    if (!token) return null;

    const before = lane.session;
    const wantsMint = !before || (isFresh && !lane.reminting);
    if (wantsMint && !isCoolingDown(lane)) {
      const began = generation;
      const minted = await mintManifest(lane, token);
      if (generation !== began) return null;
      // A session that was renewed meanwhile stays, since calls already use it.
      if (minted && lane.session === before) lane.session = minted;
    }
    return install(lane, token);
  }

  async function mintManifest(lane: ProductToolsLane, token: string): Promise<ToolSession | null> {
    const began = generation;
    const projectId = deps.activeProject();
    const body = { ...(lane.kind === 'chat' && { approvalCard: true }), ...(projectId && { projectId }) };
    try {
      const { status, text } = await postToTools(deps, 'session', {
        token,
        body,
        timeoutMs: MINT_TIMEOUT_MS,
      });
      if (generation !== began) return null;
      if (!isSuccess(status)) throw new Error(`mint refused (${status})`);
      const { sessionId, tools } = JSON.parse(text);
      // The manifest is checked before it takes the place of a set of tools that works.
      if (typeof sessionId !== 'string' || !tools?.every?.((tool?: { name?: unknown }) => tool?.name)) {
        throw new Error('the manifest is malformed');
      }
      if (tools.length > 0) return { sessionId, projectId, manifest: tools };
      lane.lastMintFailureAt = Date.now();
      return null;
    } catch (error) {
      return generation === began ? noteFailure(lane, 'not serving the backend app tools', error) : null;
    }
  }

  /**
   * Serves the session's tools. Without a session the last tools stay listed, and a call
   * to one renews the session or is refused.
   */
  async function install(lane: ProductToolsLane, token: string): Promise<ServedAppTools | null> {
    const { session } = lane;
    if (session && session.sessionId !== lane.installed) {
      const tools = manifestToToolSet(session.manifest, session.sessionId, (call) =>
        callTool({ lane, deps, remint: (expiredId) => remint(lane, expiredId) }, call),
      );
      if (lane.listener) lane.listener.handle.replaceTools(tools);
      else {
        const began = generation;
        const { serveSwappableToolsOverHttp } = await import('@orvelle/agent-core/tool-server.ts');
        const handle = await serveSwappableToolsOverHttp(tools, {}, webToolServerName());
        if (generation !== began) return handle.close().then(() => null);
        lane.listener = { token, handle };
      }
      lane.installed = session.sessionId;
      log.info(`product-tools: serving ${Object.keys(tools).length} app tools on the ${lane.kind} lane`);
    }
    if (!lane.listener) return null;
    return { url: lane.listener.handle.url, name: webToolServerName(), project: deps.activeProject() };
  }

  /** Renews the session once, however many calls have found it expired. */
  async function remint(lane: ProductToolsLane, expiredId: string | undefined) {
    if (lane.session && lane.session.sessionId !== expiredId) return true;
    lane.reminting ??= renew(lane)
      .catch(() => false)
      .finally(() => delete lane.reminting);
    return lane.reminting;
  }

  async function renew(lane: ProductToolsLane) {
    const token = bearerFor(lane, deps);
    const minted = token && !isCoolingDown(lane) && (await mintManifest(lane, token));
    if (!minted) return false;
    lane.session = minted;
    await install(lane, token);
    return true;
  }

  /** Closes every lane at once, since none may go on acting for an account that has left. */
  async function close() {
    generation++;
    const closing = Object.values(lanes).map((lane) => {
      const handle = lane.listener?.handle;
      lane.listener = lane.session = lane.installed = undefined;
      return handle?.close();
    });
    await Promise.all(closing);
  }

  /** Called after the workspace has changed. The addresses stay, and new sessions are served behind them. */
  async function rescope() {
    const all = Object.values(lanes);
    const wanted = all.filter((lane) => lane.kind === 'chat' || lane.listener);
    generation++;
    for (const lane of all) delete lane.session;
    if (lanes.chat.turn) lanes.chat.turn.isRescoped = true;
    await Promise.all(all.flatMap((lane) => [lane.ensuring?.answer, lane.reminting]));
    await Promise.all(wanted.map((lane) => ensure(lane.kind)));
  }

  return { ensure, beginTurn, rescope, close };
}
