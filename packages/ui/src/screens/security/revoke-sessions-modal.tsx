import { ConfirmDialog } from '../../components/ui/confirm-dialog.tsx';
import { useWrite } from '../../hooks/use-write.ts';

interface RevokeSessionsModalProps {
  isOpen: boolean;
  onClose(): void;
  /** Answers whether the other devices are signed out, and has said why if they are not. */
  onRevoke(): Promise<boolean>;
  labels: Record<'title' | 'description' | 'confirm' | 'cancel' | 'busy', string>;
}

export function RevokeSessionsModal({ isOpen, onClose, onRevoke, labels }: RevokeSessionsModalProps) {
  const { run, isBusy } = useWrite({ open: isOpen, onOpenChange: onClose });
  const confirm = () =>
    run(async ({ close }) => {
      if (await onRevoke().catch(() => false)) close();
    });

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
