import { useBillingRefreshOnRunSettled } from '@orvelle/app-core/billing/use-billing-refresh-on-run-settled.ts';
import { useTurnRefresh } from '@orvelle/app-core/data-refresh/turn-refresh.ts';
import { useWidgetReadsRefresh } from '@orvelle/app-core/mcp-app/widget-reads.ts';
import { useLayoutEffect } from 'react';
import type { ChatControllerStore } from '../components/side-panel/chat-controller-context.ts';
import { useDesktopChatController } from '../hooks/use-desktop-chat-controller.ts';

/** The window's one controller. A settled run is followed up here, once, however many surfaces show it. */
export function ChatControllerHost({ store }: { store: ChatControllerStore }) {
  const controller = useDesktopChatController();
  const { status, messages } = controller.backend;
  useBillingRefreshOnRunSettled(status, !controller.useLocalRunner);
  useTurnRefresh(status, messages);
  useWidgetReadsRefresh(messages);
  useLayoutEffect(() => store.setState(controller, true), [store, controller]);
  return null;
}
