import type { KeyIn } from '@orvelle/i18n/lib/message-key.ts';
import { type LucideIcon, MessageCircle } from 'lucide-react';
import { createElement, type ReactNode } from 'react';
import { clientConfig } from '../../lib/config.ts';
import { ChatPanel } from '../../screens/chat/chat-panel.tsx';
import { parsePanelTab } from './side-panel-state.ts';

export interface SidePanelDef {
  id: string;
  label: KeyIn<'agents'>;
  icon: LucideIcon;
  /** A tab stays mounted while it is not shown. */
  render(isShown: boolean): ReactNode;
}

/** In display order. */
const BUILT_IN_PANELS: readonly SidePanelDef[] = [
  {
    id: 'chat',
    label: 'chat.sidebar_title',
    icon: MessageCircle,
    render: (isShown) => createElement(ChatPanel, { isShown }),
  },
];

const isPanelEnabled = (id: string) => (id !== 'chat' && id !== 'terminal') || clientConfig.sidePanel[id];

/** The tabs that this build ships. Without any there is no panel. */
export const sidePanels = clientConfig.agentsEnabled
  ? BUILT_IN_PANELS.filter(({ id }) => isPanelEnabled(id))
  : [];

const panelIds = sidePanels.map(({ id }) => id);

export const defaultPanelId = parsePanelTab(null, panelIds, clientConfig.sidePanel.default);
