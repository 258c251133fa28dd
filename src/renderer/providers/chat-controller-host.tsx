import { useBillingRefreshOnRunSettled } from '@orvelle/app-core/billing/use-billing-refresh-on-run-settled.ts';
import { useTurnRefresh } from '@orvelle/app-core/data-refresh/turn-refresh.ts';
import { useWidgetReadsRefresh } from '@orvelle/app-core/mcp-app/widget-reads.ts';
import { useLayoutEffect } from 'react';
import type { ChatControllerStore } from '../components/side-panel/chat-controller-context.ts';
import { useDesktopChatController } from '../hooks/use-desktop-chat-controller.ts';

/** The window's one controller. A settled run is followed up here, once, however many surfaces show it. */
export function ChatControllerHost({ store }: { store: ChatControllerStore }) {
  const controller = useDesktopChatController();
  const { cloudBackend: cloud, localBackend: local } = controller;
  useBillingRefreshOnRunSettled(cloud.status, true);
  useTurnRefresh(cloud.status, cloud.messages);
  useTurnRefresh(local.status, local.messages);
  useWidgetReadsRefresh(controller.viewMessages);
  useLayoutEffect(() => store.setState(controller, true), [store, controller]);
  return null;
}
