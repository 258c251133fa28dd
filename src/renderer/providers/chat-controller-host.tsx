import { useBillingRefreshOnRunSettled } from '@orvelle/app-core/billing/use-billing-refresh-on-run-settled.ts';
import { useTurnRefresh } from '@orvelle/app-core/data-refresh/turn-refresh.ts';
import type { ReactNode } from 'react';
import { ChatControllerContext } from '../components/side-panel/chat-controller-context.ts';
import { OpenChatContext } from '../components/side-panel/open-chat-context.ts';
import { useDesktopChatController } from '../hooks/use-desktop-chat-controller.ts';

/** The window's one controller. A settled run is followed up here, once, however many surfaces show it. */
export function ChatControllerHost({ children }: { children?: ReactNode }) {
  const controller = useDesktopChatController();
  const { status, messages } = controller.backend;
  useBillingRefreshOnRunSettled(status, !controller.useLocalRunner);
  useTurnRefresh(status, messages);
  return (
    <ChatControllerContext value={controller}>
      <OpenChatContext value={controller.activeSessionId}>{children}</OpenChatContext>
    </ChatControllerContext>
  );
}
