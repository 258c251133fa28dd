import { lazy, Suspense, useDeferredValue, useState } from 'react';
import { useManualAddDialog } from './manual-add-context.tsx';

const ManualAddWindow = lazy(async () => ({
  default: (await import('./manual-add-window.tsx')).ManualAddWindow,
}));

/** Mounted once, beside every screen. The form and the catalogue of types load when it is first opened. */
export function ManualAddDialog({ baseCurrency = 'USD' }: { baseCurrency?: string }) {
  const { open } = useManualAddDialog();
  const [wasOpened, setWasOpened] = useState(false);
  if (open && !wasOpened) setWasOpened(true);
  // Deferred, because React holds back what follows a committed fallback for a visible moment.
  const isWanted = useDeferredValue(wasOpened);
  return <Suspense>{isWanted && <ManualAddWindow baseCurrency={baseCurrency} />}</Suspense>;
}
