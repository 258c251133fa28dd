import { useModal } from '@orvelle/app-core/modals/modal-context.ts';
import { SendFeedbackModal as SharedModal } from '@orvelle/ui/screens/feedback/send-feedback-modal.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function SendFeedbackModal() {
  const { isOpen, close } = useModal('send-feedback');
  return <SharedModal translator={useAppTranslator()} isOpen={isOpen} onClose={close} />;
}
