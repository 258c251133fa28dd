import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { FieldDescription } from '../../ui/field.tsx';
import { useWorkspaceAccess } from '../workspace-access.tsx';

export function AssistantHint() {
  const t = useTranslations();
  const { canUseAi } = useWorkspaceAccess();
  return canUseAi && <FieldDescription>{t('wealth.manual.custom_assistant')}</FieldDescription>;
}
