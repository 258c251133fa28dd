// One chunk for all three: the secret must not wait for the code that shows it.
import { useModalProps } from '@orvelle/app-core/modals/modal-context.ts';
import { CreateApiKeyModal as SharedCreate } from '@orvelle/ui/screens/api-keys/create-api-key-modal.tsx';
import { RevokeApiKeyModal as SharedRevoke } from '@orvelle/ui/screens/api-keys/revoke-api-key-modal.tsx';
import { ViewApiKeyModal as SharedView } from '@orvelle/ui/screens/api-keys/view-api-key-modal.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function CreateApiKeyModal() {
  return <SharedCreate translator={useAppTranslator()} {...useModalProps('create-api-key')} />;
}

export function ViewApiKeyModal() {
  return <SharedView translator={useAppTranslator()} {...useModalProps('view-api-key')} />;
}

export function RevokeApiKeyModal() {
  return <SharedRevoke translator={useAppTranslator()} {...useModalProps('revoke-api-key')} />;
}
