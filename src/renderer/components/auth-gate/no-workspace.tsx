import { useModal, useModalControls } from '@orvelle/app-core/modals/modal-context.ts';
import { Entrance } from '@orvelle/ui/components/app/entrance.tsx';
import { useLayoutEffect } from 'react';
import { GateLoading } from './gate-loading.tsx';

/** For a person who is set up but belongs nowhere. The onboarding form would not help: it creates no workspace. */
export function NoWorkspace() {
  const { open, close } = useModalControls();
  const { isOpen } = useModal('create-organization');

  useLayoutEffect(() => {
    open('create-organization', { dismissible: false });
    return close;
  }, [open, close]);

  return isOpen ? <Entrance /> : <GateLoading />;
}
