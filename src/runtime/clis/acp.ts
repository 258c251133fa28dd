// The Agent Client Protocol, which Grok and OpenCode speak.
import { setTimeout as sleep } from 'node:timers/promises';
import type { SpokenChars, TokenUsage } from '@orvelle/runner-protocol/run-events.ts';
import { type Cli, createDraft, type InlineFile, type Sink, type Turn, textOf } from './adapter.ts';
import { type Lines, type Rpc, type RpcHandlers, type RpcLine, rpc } from './json-lines.ts';

interface ToolCall {
  toolCallId: string;
  title?: string;
  status?: string;
  rawInput?: Record<string, unknown>;
  rawOutput?: unknown;
  content?: { content?: { text?: string } }[];
  _meta?: Record<string, { name?: string } | undefined>;
}

interface Chunk {
  messageId?: string;
  content: { text?: string };
}

type Update =
  | ({ sessionUpdate: 'agent_message_chunk' | 'agent_thought_chunk' } & Chunk)
  | ({ sessionUpdate: 'tool_call' | 'tool_call_update' } & ToolCall)
  | { sessionUpdate: 'usage_update'; used: number; size: number };

interface ConfigOption {
  id: string;
  category?: string;
  options: { value: string }[];
}

/** Takes what a CLI tells of a turn outside the protocol. */
export interface Watcher {
  /** The CLI asks its model again, so what the model has said since its last tool call is void. */
  retry(): void;
  /** The message with this id is no part of the answer. */
  hide(messageId: string): void;
}

/** What differs between the two CLIs. */
export interface Dialect {
  /** Called once the CLI is up. */
  watch?(watcher: Watcher): void;
  /** Added to the request that opens a session. */
  session: object;
  /** The notification to wait for before the prompt, where servers connect in the background. */
  readyOn?: string;
  /** The request that removes a session from the disk. */
  forgetWith?: string;
  /** The "mcp__<server>__<tool>" name of a call to one of the turn's servers. */
  ourTool(call: ToolCall): string | undefined;
  toolInput(call: ToolCall): unknown;
  toolResult?(call: ToolCall): string | undefined;
}

/**
 * Our servers are on this computer, so only a busy one takes longer than a moment. Grok tells its model not
 * to use a server that it has not reached yet, and the answer would then be that the books can't be read.
 */
const CONNECT_WAIT_MS = 60_000;
export const INITIALIZE = { protocolVersion: 1, clientCapabilities: {} };

export async function acpTurn<Result, Session = object>(
  lines: Lines<RpcLine>,
  { cli, turn, sink }: { cli: Cli; turn: Turn; sink: Sink },
  dialect: Dialect,
) {
  const context: TokenUsage = {};
  const ready = Promise.withResolvers<void>();
  const draft = createDraft(sink);
  const hidden = new Set<unknown>();
  const latest: Latest = { said: { delta: 0, reasoning: 0 } };
  function hide(messageId: string) {
    if (hidden.has(messageId)) return;
    hidden.add(messageId);
    if (latest.messageId !== messageId) return;
    // On a busy machine this is heard only after the message has begun.
    sink.retry(latest.said);
    draft.settle();
  }
  const request = rpc(lines, {
    ...turnHandlers(sink, dialect, { draft, hidden, latest, context }),
    ...(dialect.readyOn && { [dialect.readyOn]: () => ready.resolve() }),
  });
  await request('initialize', INITIALIZE);
  dialect.watch?.({ retry: draft.retry, hide });

  // "session/load" would play the whole history again as updates.
  // See https://agentclientprotocol.com/announcements/session-resume-stabilized.
  const session = await request<Session & { sessionId: string; configOptions?: ConfigOption[] }>(
    turn.conversationId ? 'session/resume' : 'session/new',
    { cwd: cli.cwd, mcpServers: [], sessionId: turn.conversationId, ...dialect.session },
  );
  const sessionId = turn.conversationId ?? session.sessionId;
  sink.conversation(sessionId);
  try {
    await chooseModelAndEffort(request, sessionId, session.configOptions ?? [], turn);
    if (dialect.readyOn)
      await Promise.race([ready.promise, sleep(CONNECT_WAIT_MS, undefined, { ref: false })]);
    const prompt = [...(turn.files ?? []).map(contentBlock), { type: 'text', text: inert(turn.prompt) }];
    const result = await request<Result & { stopReason: string }>('session/prompt', { sessionId, prompt });
    if (result.stopReason !== 'end_turn') throw new Error(`The turn stopped: ${result.stopReason}`);
    return { session, result, context };
  } finally {
    if (turn.ephemeral && dialect.forgetWith) {
      await request(dialect.forgetWith, { sessionId, cwd: cli.cwd }).catch(() => {});
    }
  }
}

/** The model is chosen first, since it decides which levels of effort there are. */
async function chooseModelAndEffort(request: Rpc, sessionId: string, atFirst: ConfigOption[], turn: Turn) {
  const choose = (configId: string, value: string) =>
    request<{ configOptions: ConfigOption[] }>('session/set_config_option', { sessionId, configId, value });
  const options = turn.model ? (await choose('model', turn.model)).configOptions : atFirst;
  const effort = options.find(({ category }) => category === 'thought_level');
  const levels = effort?.options.map(({ value }) => value) ?? [];
  // For a model that always thinks, the lowest effort comes closest to "off".
  const wanted = turn.effort === 'off' ? ['none', 'low'] : [turn.effort];
  const level = wanted.find((value) => value && levels.includes(value));
  if (effort && level) await choose(effort.id, level);
}

const contentBlock = ({ name, mediaType: mimeType, base64 }: InlineFile) =>
  mimeType.startsWith('image/')
    ? { type: 'image', mimeType, data: base64 }
    : {
        type: 'resource',
        resource: { uri: `attachment:${encodeURIComponent(name.toWellFormed())}`, mimeType, blob: base64 },
      };

/**
 * In a prompt a leading "/" runs a command, and Grok pastes in any file that is named after an "@". An
 * invisible word joiner stops both.
 */
const inert = (prompt: string) =>
  prompt.replace(/^\s*(?=\/)/, '\u2060').replace(/(?<![a-z0-9])@/gi, '@\u2060');

/** The message that spoke last, and how much it has said. */
interface Latest {
  messageId?: string;
  said: SpokenChars;
}

interface Progress {
  draft: ReturnType<typeof createDraft>;
  /** The ids of messages that are no part of the answer. */
  hidden: Set<unknown>;
  latest: Latest;
  context: TokenUsage;
}

function turnHandlers(
  sink: Sink,
  dialect: Dialect,
  { draft, hidden, latest, context }: Progress,
): RpcHandlers {
  const started = new Set<string>();

  function readToolCall(call: ToolCall) {
    const { toolCallId, status } = call;
    // A pending call has no input yet.
    if (status === 'pending') return;
    if (!started.has(toolCallId)) {
      started.add(toolCallId);
      draft.settle();
      sink.toolStarted(toolCallId, dialect.ourTool(call) ?? call.title ?? 'tool', dialect.toolInput(call));
    }
    if (status !== 'completed' && status !== 'failed') return;
    const text = dialect.toolResult?.(call) ?? textOf(call.content?.map(({ content }) => content ?? {}));
    sink.toolEnded(toolCallId, { failed: status === 'failed', text });
  }

  function say(type: keyof SpokenChars, { messageId, content: { text = '' } }: Chunk) {
    if (latest.messageId !== messageId)
      Object.assign(latest, { messageId, said: { delta: 0, reasoning: 0 } });
    latest.said[type] += text.length;
    draft.text(type, text);
  }

  return {
    'session/request_permission'(asked: {
      toolCall: ToolCall;
      options: { optionId: string; kind: string }[];
    }) {
      const kind = dialect.ourTool(asked.toolCall) ? 'allow_once' : 'reject_once';
      const optionId = asked.options.find((option) => option.kind === kind)?.optionId;
      return { outcome: optionId ? { outcome: 'selected', optionId } : { outcome: 'cancelled' } };
    },
    '_x.ai/session_notification'({ update }: { update: { sessionUpdate?: string; type?: string } }) {
      if (update.sessionUpdate === 'retry_state' && update.type === 'retrying') draft.retry();
    },
    'session/update'({ update }: { update: Update }) {
      if ('messageId' in update && hidden.has(update.messageId)) return;
      switch (update.sessionUpdate) {
        case 'agent_message_chunk':
          return say('delta', update);
        case 'agent_thought_chunk':
          return say('reasoning', update);
        case 'tool_call':
        case 'tool_call_update':
          return readToolCall(update);
        case 'usage_update':
          Object.assign(context, { contextTokens: update.used, contextWindow: update.size });
      }
    },
  };
}
