import { messageOf } from '@orvelle/agent-core/message-of.ts';
import { serveSwappableToolsOverHttp } from '@orvelle/agent-core/tool-server.ts';
import { APP_MCP_TOOL_TIMEOUT_MS } from '@orvelle/agent-core/tool-set.ts';
import { type DesktopCliId, isDesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';
import {
  composeContinuationHistory,
  continuationHistoryFrom,
} from '@orvelle/runner-protocol/continuation.ts';
import type { TokenUsage } from '@orvelle/runner-protocol/run-events.ts';
import { type ChatStore, chatName, type SessionHandle } from '../chat-store.ts';
import type { Cli, McpServer, Turn } from '../clis/adapter.ts';
import { ADAPTERS } from '../clis/adapters.ts';
import type { CatalogOf } from '../clis/catalog.ts';
import { CliStartError } from '../clis/cli-process.ts';
import { locateCli, notInstalled } from '../clis/locate.ts';
import { composeInstructions } from '../instructions.ts';
import { runFolder } from '../run-folder.ts';
import { placeAttachments } from './attachments.ts';
import { createEventSink, RUN_TOOL_TIMEOUT_MS } from './event-sink.ts';
import { isSnapshotOf, type Run } from './run.ts';
import { RUN_TOOLS_SERVER, runTools } from './run-tools.ts';
import { noteOfStoppedTurn } from './stopped-turn.ts';

export interface Machine {
  dataRoot: string;
  chats: ChatStore;
  catalogOf: CatalogOf;
}

interface Choice {
  id: DesktopCliId;
  model?: string;
  effort?: string;
}

/** A try to play the turn on one CLI, which was found on this machine. */
interface Attempt extends Choice {
  run: Run;
  cli: Cli;
  servers: McpServer[];
}

/** How the CLIs word it when their account refuses them. */
const SIGN_IN_REFUSAL = /\bunauthorized\b|not logged in|\/login\b|(sign|log) in again/i;

export class SignedOutError extends Error {
  constructor(name: string) {
    super(`${name} is no longer signed in. Sign in again, then send your message once more.`);
  }
}

/** Plays a run's turn. Rejects when it fails or is cancelled, and settles only when its CLI has gone. */
export async function playTurn(machine: Machine, run: Run): Promise<TokenUsage | undefined> {
  const { request, config } = run;
  const folder = runFolder(machine.dataRoot, config, request.project);
  const catalog = machine.catalogOf(config);
  const ownTools = await serveSwappableToolsOverHttp(
    runTools({ folder, chat: chatName(run.key) }, run.questions.tool),
    {},
    RUN_TOOLS_SERVER,
  );
  const servers = [
    ...Object.entries(request.mcpServers).map(([name, { url }]) => ({
      name,
      url,
      timeoutMs: APP_MCP_TOOL_TIMEOUT_MS,
    })),
    { name: RUN_TOOLS_SERVER, url: ownTools.url, timeoutMs: RUN_TOOL_TIMEOUT_MS },
  ];
  try {
    let firstFailure: unknown;
    for (const choice of choices(run)) {
      const cli = locateCli(machine.dataRoot, choice.id, folder, config);
      try {
        if (cli) {
          const model = choice.model ?? (await catalog.defaultModel(choice.id));
          const usage = await resumeOrStart(machine, { ...choice, model, run, cli, servers });
          catalog.noteSignIn(choice.id, true);
          return usage;
        }
        firstFailure ??= new Error(notInstalled(choice.id));
      } catch (error) {
        if (SIGN_IN_REFUSAL.test(messageOf(error))) {
          catalog.noteSignIn(choice.id, false);
          throw new SignedOutError(ADAPTERS[choice.id].displayName);
        }
        if (!(error instanceof CliStartError)) throw error;
        firstFailure ??= error;
      }
    }
    throw firstFailure ?? new Error('No coding CLI is chosen.');
  } catch (error) {
    if (error instanceof SignedOutError) throw error;
    throw new Error(withoutAddresses(messageOf(error), servers));
  } finally {
    await ownTools.close();
  }
}

/** A CLI that can't reach a server names its address, which ends in the secret token of the server. */
const withoutAddresses = (text: string, servers: McpServer[]) =>
  servers.reduce((rest, { url, name }) => rest.replaceAll(url, name), text);

/**
 * First the CLI that the turn names, or else the default one. The
 * fallback is for when that one can't be started.
 */
function choices({ request, config }: Run): Choice[] {
  const { cli, modelId, effort } = request;
  return [
    cli ? { id: cli, model: modelId, effort } : { id: config.defaultCli, model: config.defaultModel, effort },
    { id: config.fallbackCli, model: config.fallbackModel },
  ].flatMap(({ id, ...chosen }) => (isDesktopCliId(id) ? { id, ...chosen } : []));
}

async function resumeOrStart(machine: Machine, attempt: Attempt) {
  const { run, id, cli } = attempt;
  const handle = machine.chats.readHandle(run.key);
  const resumed =
    handle?.cli === id && handle.folder === cli.cwd && (await resumeSettings(machine, attempt, handle));
  if (resumed) {
    let isOpen = false;
    try {
      return await playOn(machine, attempt, resumed, () => {
        isOpen = true;
        // If the turn fails from here on, the conversation may have the earlier choice or the new one. So an
        // earlier choice stays noted, even if this turn goes back to the default.
        const { model = handle.model, effort = handle.effort } = attempt;
        if (!run.isForgotten) machine.chats.saveHandle(run.key, { ...handle, model, effort });
      });
    } catch (error) {
      // If the conversation never opened, the CLI has lost it. Then a new one is told what was said before.
      if (isOpen || run.cancelled.aborted || error instanceof CliStartError) throw error;
    }
  }
  return playOn(machine, attempt, { model: attempt.model, effort: attempt.effort });
}

type Settings = Pick<Turn, 'conversationId' | 'model' | 'effort'> & Pick<SessionHandle, 'stopNote'>;

/**
 * A resumed conversation keeps its model and effort. To go back to a default, the turn must name it. If the
 * default has no name, the answer is undefined and the conversation starts anew.
 */
async function resumeSettings(machine: Machine, { run, id, model, effort }: Attempt, handle: SessionHandle) {
  const { conversationId, stopNote } = handle;
  const needsModel = handle.model && !model;
  const needsEffort = handle.effort && !effort && ADAPTERS[id].keepsEffort;
  if (!needsModel && !needsEffort) return { conversationId, stopNote, model, effort };

  const models = await machine
    .catalogOf(run.config)
    .models(id)
    .catch(() => []);
  const next = models.find((entry) => (model ? entry.id === model : entry.recommended));
  if (!next || (needsEffort && !next.defaultEffort)) return undefined;
  return { conversationId, stopNote, model: next.id, effort: needsEffort ? next.defaultEffort : effort };
}

async function playOn(
  { chats }: Machine,
  attempt: Attempt,
  { stopNote = '', ...settings }: Settings,
  onOpen?: () => void,
) {
  const { run, id, cli, servers, model, effort } = attempt;
  const { request, config, key } = run;
  const files = placeAttachments([...request.images, ...request.documents], ADAPTERS[id], {
    folder: cli.cwd,
    chat: chatName(key),
  });
  const message = [request.prompt.trim() && request.prompt, ...files.notes].filter(Boolean).join('\n\n');
  const turn: Turn = {
    ...settings,
    servers,
    files: files.inline,
    instructions: composeInstructions(config, servers.length > 1),
    // Models refuse an empty text.
    prompt:
      (settings.conversationId ? stopNote : opening(chats, run)) + (message || '[The user sent no text.]'),
  };

  // The handle is stored once the model has answered. Until then the CLI's conversation
  // may lack a part of what it was to be told.
  let unsaved: SessionHandle | undefined;
  function keepHandle() {
    if (unsaved && !run.isForgotten) chats.saveHandle(key, unsaved);
    unsaved = undefined;
  }
  /**
   * Noted ahead of every call, since the runtime may be killed while one is being carried out. A successful
   * turn removes the note.
   */
  function noteStop() {
    // What a CLI was told in a turn without any answer, it may have lost.
    const earlier = hasAnswered ? '' : earlierNote;
    saveStopNote(chats, run, earlier + noteOfStoppedTurn(request.prompt, run.parts()));
  }
  const earlierNote = chats.readHandle(key)?.stopNote ?? '';
  let hasAnswered = false;
  const { sink, silence, close } = createEventSink((event) => {
    const isFirst = !hasAnswered;
    hasAnswered = true;
    keepHandle();
    run.emit(event);
    if (isFirst || event.type === 'tool') noteStop();
  }, run.questions);

  function conversation(conversationId: string) {
    onOpen?.();
    noteStop();
    unsaved = { cli: id, conversationId, folder: cli.cwd, model, effort };
    run.tellConversation(conversationId);
    if (files.notice) run.emit({ type: 'delta', text: files.notice });
    files.notice = '';
  }

  try {
    const signal = AbortSignal.any([run.cancelled, silence]);
    const usage = await ADAPTERS[id].run({ ...cli, signal }, turn, {
      ...sink,
      conversation,
      toolEnded: (callId, { failed, text }) =>
        sink.toolEnded(callId, { failed, text: withoutAddresses(text, servers) }),
    });
    keepHandle();
    saveStopNote(chats, run);
    return usage;
  } catch (error) {
    if (hasAnswered || run.wasCutOff()) noteStop();
    else saveStopNote(chats, run, earlierNote);
    throw error;
  } finally {
    close();
  }
}

function saveStopNote(chats: ChatStore, { key, isForgotten }: Run, stopNote?: string) {
  const handle = chats.readHandle(key);
  if (handle && !isForgotten) chats.saveHandle(key, { ...handle, stopNote });
}

/** What was said before, for a CLI that has no conversation of its own to go on with. */
function opening(chats: ChatStore, { key, request }: Run) {
  const earlier = (chats.read(key)?.messages ?? []).filter((message) => !isSnapshotOf(request, message));
  const block = composeContinuationHistory({ history: continuationHistoryFrom(earlier) });
  return block && `${block}\n\nThe user's new message:\n\n`;
}
