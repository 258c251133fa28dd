import { useProvided } from '@orvelle/app-core/hooks/use-provided.ts';
import { createContext } from 'react';

export interface SidePanelControls {
  open: boolean;
  /** Also stores the choice. */
  setOpen(next: boolean): void;
  openTab(id: string): void;
  /** A new record for each request, so that asking twice for one tab is heard twice. */
  requestedTab: { id: string } | null;
}

export const SidePanelContext = createContext<SidePanelControls | null>(null);

export const useSidePanel = () =>
  useProvided(SidePanelContext, 'useSidePanel must be used within a ChatShellProvider');
