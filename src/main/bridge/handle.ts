import { toError } from '@orvelle/utils/helpers/error-message.ts';
import { type IpcMainEvent, ipcMain, type WebContents } from 'electron';
import type { BridgeCalls, BridgeMessages, Reply } from '../../bridge/calls.ts';
import { isOwnPage } from '../window/pages.ts';

/**
 * Answers one call of the bridge. Types are gone at run time and the page is not to be trusted:
 * `check` turns what arrived into what `run` works with, or throws.
 */
interface Handler<Value> {
  check: (args: unknown[], label: string) => unknown;
  run: (input: never, page: WebContents) => Value | Promise<Value>;
}

/** A handler for every call that is declared, so that a forgotten one does not compile. */
export type CallHandlers = {
  [Channel in keyof BridgeCalls]: Handler<Awaited<ReturnType<BridgeCalls[Channel]>>>;
};

/** Makes a handler whose `run` is given exactly what its `check` has answered. */
export const handler = <Input, Value>(
  check: (args: unknown[], label: string) => Input,
  run: (input: Input, page: WebContents) => Value,
) => ({ check, run });

/** The check of a call that takes nothing. */
export const noInput = () => undefined;

/** Registers one call of the bridge. Who is calling is checked before anything else. */
export function handle(channel: keyof BridgeCalls, { check, run }: Handler<unknown>) {
  ipcMain.handle(channel, async (event, ...args): Promise<Reply<unknown>> => {
    try {
      if (!isFromOwnPage(event)) throw new Error('Only the application’s own page may call the host');
      return { ok: true, value: await run(check(args, channel) as never, event.sender) };
    } catch (error) {
      const { name, message } = toError(error);
      return { ok: false, error: { name, message } };
    }
  });
}

type Listener = (message: unknown, page: WebContents) => void;

/** A listener for every message that is declared. */
export type MessageListeners = Record<keyof BridgeMessages, Listener>;

/** Nobody waits for an answer to a message, so one from a strange page is dropped in silence. */
export function receive(channel: keyof BridgeMessages, listener: Listener) {
  ipcMain.on(channel, (event, message) => {
    if (isFromOwnPage(event)) listener(message, event.sender);
  });
}

const isFromOwnPage = ({ senderFrame }: Pick<IpcMainEvent, 'senderFrame'>) =>
  senderFrame !== null && isOwnPage(senderFrame.url);
