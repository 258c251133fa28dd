import { useProvided } from '@orvelle/app-core/hooks/use-provided.ts';
import { createContext, type Dispatch } from 'react';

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

/**
 * The width that the person chose, and its setter. It is apart from the controls, since only what shares the
 * window with the panel has to follow each step of a drag.
 */
export const SidePanelWidthContext = createContext<readonly [number, Dispatch<number>] | null>(null);

export const useSidePanelWidth = () =>
  useProvided(SidePanelWidthContext, 'useSidePanelWidth must be used within a ChatShellProvider');
