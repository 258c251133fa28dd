import { type ReactNode, useCallback, useMemo, useState } from 'react';
import {
  SidePanelContext,
  type SidePanelControls,
  SidePanelWidthContext,
} from '../components/side-panel/side-panel-context.ts';
import { readPanelOpen, readPanelWidth, writePanelOpen } from '../components/side-panel/side-panel-state.ts';

/** Stands above the router and knows no workspace, so neither a new page nor a switch closes the panel. */
export function SidePanelProvider({ children }: { children?: ReactNode }) {
  const [open, setOpenState] = useState(readPanelOpen);
  const width = useState(readPanelWidth);
  const [requestedTab, setRequestedTab] = useState<SidePanelControls['requestedTab']>(null);

  const setOpen = useCallback((next: boolean) => {
    setOpenState(next);
    writePanelOpen(next);
  }, []);
  const openTab = useCallback(
    (id: string) => {
      setRequestedTab({ id });
      setOpen(true);
    },
    [setOpen],
  );

  const controls = useMemo(
    () => ({ open, setOpen, openTab, requestedTab }),
    [open, setOpen, openTab, requestedTab],
  );
  return (
    <SidePanelContext value={controls}>
      <SidePanelWidthContext value={width}>{children}</SidePanelWidthContext>
    </SidePanelContext>
  );
}
