import { useAuth } from '@orvelle/app-core/auth/auth-context.ts';
import { ModalContext, useModalStore } from '@orvelle/app-core/modals/modal-context.ts';
import { type ReactNode, useLayoutEffect } from 'react';
import { CreateOrganizationModal } from '../components/modals/create-organization-modal.tsx';
import { RevokeSessionsModal } from '../components/modals/revoke-sessions-modal.tsx';
import { SendFeedbackModal } from '../components/modals/send-feedback-modal.tsx';
import { TwoFactorModal } from '../components/modals/two-factor-modal.tsx';

/** Holds which dialog is open, and mounts them all: each shows itself while its name is the open one. */
export function ModalProvider({ children }: { children?: ReactNode }) {
  const store = useModalStore();
  const { close } = store;
  const isSignedIn = useAuth().user !== null;

  // A session can end under an open dialog, which would then stand over the sign-in screen.
  useLayoutEffect(() => {
    if (!isSignedIn) close();
  }, [isSignedIn, close]);

  return (
    <ModalContext value={store}>
      {children}
      <CreateOrganizationModal />
      <TwoFactorModal />
      <RevokeSessionsModal />
      <SendFeedbackModal />
    </ModalContext>
  );
}
