import { isObjectLike } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';
import { log } from '../log.ts';
import type { Cli, Command } from './adapter.ts';
import { EndlessTalk, withProcess } from './cli-process.ts';

export interface Lines<Line> {
  send(message: object): void;
  /**
   * `Line` is only what the CLI is expected to say. If a listener throws on anything else, the talk fails.
   */
  onLine(line: Line): void;
}

/**
 * A CLI may say this much at once, and `UNITS_A_SECOND` more with each second. That is far more than any model
 * says. A CLI that prints without end would fill the memory, take the runtime down with every other chat, and
 * keep the page too busy for its Stop button.
 */
const MAX_UNITS = 20_000;
const UNITS_A_SECOND = 2_000;
/** A line counts as one unit, and so do this many characters. */
const UNIT_CHARS = 2_000;

function createAllowance() {
  let units = MAX_UNITS;
  let countedAt = performance.now();
  return function isWithin(lines: number, chars: number) {
    const now = performance.now();
    units = Math.min(MAX_UNITS, units + ((now - countedAt) / 1000) * UNITS_A_SECOND);
    countedAt = now;
    units -= lines + chars / UNIT_CHARS;
    return units >= 0;
  };
}

/** Talks to a CLI that speaks lines of JSON on its standard streams. */
export function withLines<Line, Result>(
  cli: Cli,
  command: Command,
  talk: (lines: Lines<Line>) => Promise<Result>,
) {
  const lines: Lines<Line> = { send() {}, onLine() {} };
  let isOver = false;
  return withProcess(cli, command, (child, exitCode) => {
    const failure = Promise.withResolvers<never>();
    void exitCode.then((code) => {
      if (!isOver) log(`a CLI ended early (exit code ${code})`);
      failure.reject(new Error('The CLI ended before it had answered.'));
    });
    lines.send = (message) => void child.stdin.write(`${JSON.stringify(message)}\n`);

    // Node's readline would also break a line at U+2028, which JSON may hold unescaped.
    // See https://github.com/nodejs/node/issues/62785.
    let rest = '';
    const isWithinAllowance = createAllowance();
    child.stdout.setEncoding('utf8').on('data', (chunk: string) => {
      if (isOver) return;
      try {
        const complete = chunk.split('\n');
        complete[0] = rest + complete[0];
        rest = complete.pop()!;
        if (!isWithinAllowance(complete.length, chunk.length)) return failure.reject(new EndlessTalk());
        for (const text of complete) {
          const line = text.startsWith('{') && safeJson(text);
          if (line && !cli.signal?.aborted) lines.onLine(line as Line);
        }
      } catch (error) {
        // If the system refuses something to a listener, such as room
        // on a full disk, the CLI is not to blame.
        const isOurs = isObjectLike(error) && 'syscall' in error;
        failure.reject(isOurs ? error : new Error('The CLI sent something unreadable'));
      }
    });
    return Promise.race([talk(lines), failure.promise]).finally(() => {
      isOver = true;
    });
  });
}

export interface RpcLine {
  id?: number | string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string; data?: string | { message?: string } };
}

/**
 * Handlers by method. What a handler returns is the answer to a
 * request. A request without an answer is refused.
 */
export type RpcHandlers = Record<string, (params: never) => unknown>;

/** Grok gives its reason as plain text, with facts about itself below the first paragraph. */
const reasonOf = ({ message, data }: NonNullable<RpcLine['error']>) =>
  (typeof data === 'string' ? data.split('\n\n')[0] : data?.message) || message;

export type Rpc = ReturnType<typeof rpc>;

/** JSON-RPC over lines. */
export function rpc(lines: Lines<RpcLine>, handlers: RpcHandlers = {}) {
  const calls = new Map<unknown, { resolve(result: never): void; reject(error: Error): void }>();
  lines.onLine = ({ id, method, params, result, error }) => {
    if (method === undefined) {
      if (error) calls.get(id)?.reject(new Error(reasonOf(error)));
      else calls.get(id)?.resolve(result as never);
      return;
    }
    const answer = Object.hasOwn(handlers, method) && handlers[method]!(params as never);
    const refusal = { code: -32601, message: 'Not supported' };
    if (id !== undefined)
      lines.send({ jsonrpc: '2.0', id, ...(answer ? { result: answer } : { error: refusal }) });
  };
  return <Result>(method: string, params: object = {}) =>
    new Promise<Result>((resolve, reject) => {
      const id = calls.size + 1;
      calls.set(id, { resolve, reject });
      lines.send({ jsonrpc: '2.0', id, method, params });
    });
}
