import { useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react';
import type { ChatControllerDeps, ChatControllerResult } from './controller-types.ts';
import { createChatController } from './create-chat-controller.ts';

/** Once for a window, above all of its chat surfaces. */
export function useChatController(deps: ChatControllerDeps): ChatControllerResult {
  const [controller] = useState(() => createChatController(deps));
  const { options } = deps;
  const { namespace, scope } = deps.workspace;
  // Before the paint, so that no frame shows one workspace's chat in another.
  useLayoutEffect(
    () => controller.setInputs({ options, workspace: { namespace, scope } }),
    [controller, options, namespace, scope],
  );
  useEffect(controller.start, []);
  return useSyncExternalStore(controller.subscribe, controller.getState);
}
