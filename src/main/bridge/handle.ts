import { toError } from '@orvelle/utils/helpers/error-message.ts';
import { type IpcMainEvent, ipcMain, type WebContents } from 'electron';
import type { BridgeCalls, BridgeMessages, Reply } from '../../bridge/calls.ts';
import { isOwnPage } from '../window/pages.ts';

export type Answer<Channel extends keyof BridgeCalls> = Awaited<ReturnType<BridgeCalls[Channel]>>;

/**
 * Registers one call of the bridge. Types are gone at run time and the page is not to be trusted:
 * `check` turns what arrived into what `run` works with, or throws.
 */
export function handle<Channel extends keyof BridgeCalls, Input>(
  channel: Channel,
  check: (args: unknown[], label: Channel) => Input,
  run: (input: Input, page: WebContents) => Answer<Channel> | Promise<Answer<Channel>>,
) {
  ipcMain.handle(channel, async (event, ...args): Promise<Reply<Answer<Channel>>> => {
    try {
      if (!isFromOwnPage(event)) throw new Error('Only the application’s own page may call the host');
      return { ok: true, value: await run(check(args, channel), event.sender) };
    } catch (error) {
      const { name, message } = toError(error);
      return { ok: false, error: { name, message } };
    }
  });
}

/** The check of a call that takes nothing. */
export const noInput = () => undefined;

/** Registers one message of the bridge. Nobody waits for an answer, so a stranger's is dropped in silence. */
export function receive(
  channel: keyof BridgeMessages,
  listener: (message: unknown, sender: WebContents) => void,
) {
  ipcMain.on(channel, (event, message) => {
    if (isFromOwnPage(event)) listener(message, event.sender);
  });
}

const isFromOwnPage = ({ senderFrame }: Pick<IpcMainEvent, 'senderFrame'>) =>
  senderFrame !== null && isOwnPage(senderFrame.url);
