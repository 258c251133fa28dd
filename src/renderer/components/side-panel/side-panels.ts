import type { KeyIn } from '@orvelle/i18n/lib/message-key.ts';
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { clientConfig } from '../../lib/config.ts';
import { parsePanelTab } from './side-panel-state.ts';

export interface SidePanelDef {
  id: string;
  label: KeyIn<'agents'>;
  icon: LucideIcon;
  render(): ReactNode;
}

/** In display order. */
const BUILT_IN_PANELS: readonly SidePanelDef[] = [];

const isPanelEnabled = (id: string) => (id !== 'chat' && id !== 'terminal') || clientConfig.sidePanel[id];

/** The tabs that this build ships. Without any there is no panel. */
export const sidePanels = clientConfig.agentsEnabled
  ? BUILT_IN_PANELS.filter(({ id }) => isPanelEnabled(id))
  : [];

const panelIds = sidePanels.map(({ id }) => id);

export const defaultPanelId = parsePanelTab(null, panelIds, clientConfig.sidePanel.default);
