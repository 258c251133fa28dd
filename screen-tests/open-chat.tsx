// The real controller of a window's chat on the service's stand-in, without the chat's views.
import type { ChatViewPart } from '@orvelle/ai/chat-view-message.ts';
import type { StreamedMessage } from '@orvelle/ai/streamed-message.ts';
import type { ThreadRow } from '@orvelle/app-core/api/ai-routes.ts';
import type { ChatController } from '@orvelle/app-core/chat/controller/controller-types.ts';
import { toChatViewMessage } from '@orvelle/app-core/chat/messages/to-chat-view-message.ts';
import { startFakeVendor } from '@orvelle/service-standin/assistant/fake-vendor.ts';
import { act, waitFor } from '@testing-library/react';
import { expect, onTestFinished } from 'vitest';
import { useOptionalChatControllerContext } from '../src/renderer/components/side-panel/chat-controller-context.ts';
import { openScreen } from './open-screen.tsx';

const wordsOf = (message: { parts: ChatViewPart[] }) =>
  message.parts.flatMap((part) => (part.kind === 'text' ? part.text : [])).join('');

export async function openChat(options?: Parameters<typeof openScreen>[1]) {
  let latest = null as ChatController | null;
  function Probe() {
    latest = useOptionalChatControllerContext();
    return null;
  }
  const app = await openScreen(<Probe />, {
    ...options,
    prepare(stage) {
      // A test may end while the list of conversations is being read. The service answers this request after
      // that one, and only then closes.
      onTestFinished(async () => void (await stage.client.get('/ai/threads')));
      return options?.prepare?.(stage);
    },
  });
  await waitFor(() => expect(latest?.getState().options.providers.length).toBeGreaterThan(0));
  /** The actions, and what the chat shows at this moment. */
  const now = () => {
    const chat = latest as ChatController;
    return { ...chat, ...chat.getState() };
  };

  /** Runs an action on the chat. If it returns a promise, that is handed on and not waited for. */
  function run<Result>(action: (chat: ReturnType<typeof now>) => Result): Result {
    let result: Result | undefined;
    act(() => {
      result = action(now());
    });
    return result as Result;
  }
  const submit: ChatController['handleSubmit'] = (...turn) => run((chat) => chat.handleSubmit(...turn));
  const until = (status: string) => waitFor(() => expect(now().backend.status).toBe(status));
  const threads = async () => (await app.client.get<{ threads: ThreadRow[] }>('/ai/threads')).body.threads;

  return {
    ...app,
    now,
    run,
    submit,
    until,
    threads,
    async say(text: string, ending = 'idle') {
      submit(text);
      await until(ending);
    },
    /** The words of each turn on screen. */
    shown: () => now().viewMessages.map(wordsOf),
    partsOf: <Kind extends ChatViewPart['kind']>(kind: Kind) =>
      now()
        .viewMessages.flatMap(({ parts }) => parts)
        .filter((part): part is ChatViewPart & { kind: Kind } => part.kind === kind),
    async stored(id = now().activeSessionId) {
      const { body } = await app.client.get<{ messages?: StreamedMessage[] }>(`/ai/threads/${id}`);
      return body.messages?.map(toChatViewMessage).map(wordsOf);
    },
    turnsSent: () => app.requests.filter(({ path }) => path === '/ai/chat').map(({ body }) => body),
    /** Waits until the service holds back so many answers. */
    held: (count = 1) => waitFor(async () => expect((await app.control.state()).heldAnswers).toBe(count)),
  };
}

/** Opens a chat with a model of the person's own. It answers "Fine." unless a test gives it a script. */
export async function openVendorChat(contextWindow?: number) {
  const vendor = await startFakeVendor();
  if (contextWindow) vendor.listWindow(contextWindow);
  onTestFinished(vendor.close);
  const chat = await openChat({ prepare: ({ client }) => client.put('/ai/keys', vendor.connection) });
  chat.run(({ handleSetModel, options }) => {
    const selection = options.selectionFor(vendor.modelKey);
    if (selection) handleSetModel(selection);
  });
  return { ...chat, vendor };
}
