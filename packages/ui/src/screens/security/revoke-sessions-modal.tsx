import type { MutationResult } from '@orvelle/app-core/api/settle-write.ts';
import { ConfirmDialog } from '../../components/ui/confirm-dialog.tsx';
import { type MutationCopy, useWrite } from '../../hooks/use-write.ts';

interface RevokeSessionsModalProps {
  isOpen: boolean;
  onClose(): void;
  onRevoke(): Promise<MutationResult>;
  /** Runs once the other devices are signed out. */
  onRevoked?(): void;
  labels: MutationCopy & Record<'title' | 'description' | 'confirm' | 'cancel' | 'busy', string>;
}

export function RevokeSessionsModal(props: RevokeSessionsModalProps) {
  const { isOpen, onClose, onRevoke, onRevoked, labels } = props;
  const { runMutation, isBusy } = useWrite({ open: isOpen, onOpenChange: onClose });

  async function confirm() {
    if ((await runMutation(onRevoke, labels)) === 'ok') onRevoked?.();
  }

  return (
    <ConfirmDialog
      open={isOpen}
      onOpenChange={onClose}
      title={labels.title}
      description={labels.description}
      cancelLabel={labels.cancel}
      confirmLabel={isBusy ? labels.busy : labels.confirm}
      onConfirm={confirm}
      busy={isBusy}
      destructive
    />
  );
}
