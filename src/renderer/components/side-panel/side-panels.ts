import type { KeyIn } from '@orvelle/i18n/lib/message-key.ts';
import { type LucideIcon, MessageCircle, SquareTerminal } from 'lucide-react';
import { createElement, type ReactNode } from 'react';
import { clientConfig } from '../../lib/config.ts';
import { ChatPanel } from '../../screens/chat/chat-panel.tsx';
import { TerminalTab } from '../../screens/terminal/terminal-tab.tsx';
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
  {
    id: 'terminal',
    label: 'terminal.sidebar_title',
    icon: SquareTerminal,
    render: (isShown) => createElement(TerminalTab, { isShown }),
  },
];

const isPanelEnabled = (id: string) => (id !== 'chat' && id !== 'terminal') || clientConfig.sidePanel[id];

/** The tabs that this build ships. Without any there is no panel. */
export const sidePanels = clientConfig.agentsEnabled
  ? BUILT_IN_PANELS.filter(({ id }) => isPanelEnabled(id))
  : [];

const panelIds = sidePanels.map(({ id }) => id);

export const defaultPanelId = parsePanelTab(null, panelIds, clientConfig.sidePanel.default);
