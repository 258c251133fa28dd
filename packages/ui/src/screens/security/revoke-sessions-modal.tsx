import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import { useState } from 'react';
import { ConfirmDialog } from '../../components/ui/confirm-dialog.tsx';

interface RevokeSessionsModalProps {
  isOpen: boolean;
  onClose(): void;
  /** Answers whether the other devices are signed out, and has said why if they are not. */
  onRevoke(): Promise<boolean>;
  labels: Record<'title' | 'description' | 'confirm' | 'cancel' | 'busy', string>;
}

export function RevokeSessionsModal({ isOpen, onClose, onRevoke, labels }: RevokeSessionsModalProps) {
  const [isSubmitting, setIsSubmitting] = useState(false);
  const isStillOpen = useLatestRef(isOpen);

  async function confirm() {
    setIsSubmitting(true);
    const isRevoked = await onRevoke().catch(() => false);
    setIsSubmitting(false);
    // Dismissed meanwhile, it would close whichever dialog has been opened since.
    if (isRevoked && isStillOpen.current) onClose();
  }

  return (
    <ConfirmDialog
      open={isOpen}
      onOpenChange={onClose}
      title={labels.title}
      description={labels.description}
      cancelLabel={labels.cancel}
      confirmLabel={isSubmitting ? labels.busy : labels.confirm}
      onConfirm={confirm}
      busy={isSubmitting}
      destructive
    />
  );
}
