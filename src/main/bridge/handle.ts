import { type IpcMainInvokeEvent, ipcMain } from 'electron';
import type { BridgeCalls, Reply } from '../../bridge/calls.ts';
import { isOwnPage } from '../main-window.ts';

type Answer<Channel extends keyof BridgeCalls> = Awaited<ReturnType<BridgeCalls[Channel]>>;

/**
 * Registers one call of the bridge. Types are gone at run time and the page is not to be trusted:
 * `check` turns what arrived into what `run` works with, or throws.
 */
export function handle<Channel extends keyof BridgeCalls, Input>(
  channel: Channel,
  check: (args: unknown[]) => Input,
  run: (input: Input) => Answer<Channel> | Promise<Answer<Channel>>,
) {
  ipcMain.handle(channel, async (event, ...args): Promise<Reply<Answer<Channel>>> => {
    try {
      assertOwnPage(event);
      return { ok: true, value: await run(check(args)) };
    } catch (error) {
      const { name, message } = error instanceof Error ? error : new Error(String(error));
      return { ok: false, error: { name, message } };
    }
  });
}

function assertOwnPage({ senderFrame }: IpcMainInvokeEvent) {
  if (!senderFrame || !isOwnPage(senderFrame.url)) {
    throw new Error('Only the application’s own page may call the host');
  }
}
