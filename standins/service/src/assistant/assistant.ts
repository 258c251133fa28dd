import { Hono } from 'hono';
import type { Credits } from '../billing/credits.ts';
import type { Deps, ServiceEnv } from '../request-context.ts';
import type { ProductTools } from '../tools/product-tools.ts';
import type { Ledger } from '../wealth/routes/ledger-access.ts';
import { chatRoute } from './chat/chat-route.ts';
import { createRuns } from './chat/runs.ts';
import type { ChatSwitches } from './chat/switches.ts';
import { createTurns } from './chat/turns.ts';
import { openWaitingCalls } from './chat/waiting-calls.ts';
import { createMetering } from './metering.ts';
import { keyRoutes } from './models/key-routes.ts';
import { openKeys } from './models/keys.ts';
import { createModelAccess } from './models/model-access.ts';
import { modelRoutes } from './models/model-routes.ts';
import { createShortTexts } from './models/short-texts.ts';
import { createNaming } from './threads/naming.ts';
import { threadRoutes } from './threads/thread-routes.ts';
import { type Asker, openThreads } from './threads/threads.ts';

interface AssistantDeps extends Deps {
  credits: Credits;
  ledger: Ledger;
  tools: ProductTools;
}

export type Assistant = ReturnType<typeof openAssistant>;

/** The hosted chat with its threads, models and keys. */
export function openAssistant(deps: AssistantDeps, vendorPatienceMs?: number) {
  const { clock, credits, ledger, tools } = deps;
  const keys = openKeys(deps, vendorPatienceMs);
  const threads = openThreads(deps);
  const waitingCalls = openWaitingCalls(deps);
  const access = createModelAccess(deps, ledger.store, keys);
  const reserve = createMetering(credits);
  const shortTexts = createShortTexts(access, reserve);
  const naming = createNaming(threads, shortTexts);
  const turns = createTurns(threads, waitingCalls, tools);
  const runs = createRuns();
  let switches: ChatSwitches = {};

  async function discard(asker: Asker, id: string, replacedBy = '') {
    const thread = threads.own(asker, id);
    const heir = threads.own(asker, replacedBy);
    // A copy that is gone by now, as when another device took it for a second chat, changes nothing.
    const hasLostHeir = replacedBy !== '' && !heir;
    if (!thread || hasLostHeir || thread.serial === heir?.serial) return;
    if (heir) {
      const run = runs.enter(asker.reader.id, thread.id);
      await run.turn.then(() => threads.replace(thread, heir)).finally(run.end);
    } else {
      threads.remove(thread);
      runs.abortIn(thread.id);
    }
    waitingCalls.sweep(asker);
  }

  const chatServices = { clock, threads, turns, runs, naming, access, reserve, tools };
  return {
    routes: new Hono<ServiceEnv>()
      .route('/', modelRoutes(access, keys, shortTexts))
      .route(
        '/chat',
        chatRoute(chatServices, () => switches),
      )
      .route('/keys', keyRoutes(access, keys, tools))
      .route(
        '/threads',
        threadRoutes({
          threads,
          naming,
          discard,
          isAnswering: runs.isRunning,
          isSparing: () => switches.isSparing === true,
        }),
      ),
    setSwitches(next: ChatSwitches) {
      switches = next;
    },
    /** Ends the answers that are still running, and waits until they are stored. */
    async stop() {
      await runs.stop();
      await naming.stop();
    },
  };
}
