import { useProvided } from '@orvelle/app-core/hooks/use-provided.ts';
import { createContext, type ReactNode, useCallback, useMemo, useState } from 'react';

export interface ManualAddPrefill {
  /** The slug of a curated type. */
  type: string;
}

export interface ManualAddDialogHandle {
  open: boolean;
  prefill: ManualAddPrefill | null;
  openDialog(prefill?: ManualAddPrefill): void;
  close(): void;
}

const ManualAddDialogContext = createContext<ManualAddDialogHandle | null>(null);

/** The form exists once, and every screen opens that one. */
export function ManualAddDialogProvider({ children }: { children?: ReactNode }) {
  const [open, setOpen] = useState(false);
  const [prefill, setPrefill] = useState<ManualAddPrefill | null>(null);
  const openDialog = useCallback((prefill?: ManualAddPrefill) => {
    setPrefill(prefill ?? null);
    setOpen(true);
  }, []);
  const close = useCallback(() => setOpen(false), []);
  const handle = useMemo(() => ({ open, prefill, openDialog, close }), [open, prefill, openDialog, close]);
  return <ManualAddDialogContext value={handle}>{children}</ManualAddDialogContext>;
}

export const useManualAddDialog = () =>
  useProvided(ManualAddDialogContext, 'useManualAddDialog must be used inside ManualAddDialogProvider');
