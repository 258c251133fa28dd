import { useModal } from '@orvelle/app-core/modals/modal-context.ts';
import { SendFeedbackModal as SharedModal } from '@orvelle/ui/screens/feedback/send-feedback-modal.tsx';

export function SendFeedbackModal() {
  const { isOpen, close } = useModal('send-feedback');
  return <SharedModal isOpen={isOpen} onClose={close} />;
}
