import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { ModalContext, useModalStore } from '@orvelle/app-core/modals/modal-context.ts';
import { LazyDialog } from '@orvelle/ui/components/ui/lazy-dialog.tsx';
import { type ReactNode, useLayoutEffect } from 'react';
import { LocalAutomationApprovalDialog } from '../components/modals/approval/local-automation-approval-dialog.tsx';
import { MODALS } from '../components/modals/modal-table.ts';
import { clientConfig } from '../lib/config.ts';

/** Holds which dialog is open. Each is mounted once it was asked for, and shows while its name is held. */
export function ModalProvider({ children }: { children?: ReactNode }) {
  const store = useModalStore();
  const { state, close } = store;
  const { user } = useAuth();

  // A session or an operator's role can end under an open dialog, which would stand over what follows.
  const open = MODALS.find(({ name }) => name === state.name);
  const isStray = open && (!user || (open.isForOperators && user.role !== 'admin'));
  useLayoutEffect(() => {
    if (isStray) close();
  });

  return (
    <ModalContext value={store}>
      {children}
      {MODALS.map(({ name, Modal }) => (
        <LazyDialog key={name} open={state.name === name} onLate={close}>
          <Modal />
        </LazyDialog>
      ))}
      {clientConfig.agentsEnabled && <LocalAutomationApprovalDialog />}
    </ModalContext>
  );
}
