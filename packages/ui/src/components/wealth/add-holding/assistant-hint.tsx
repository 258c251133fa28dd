import { FieldDescription } from '../../ui/field.tsx';
import { useTranslations } from '../i18n.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';

export function AssistantHint() {
  const t = useTranslations();
  const { canUseAi } = useWorkspaceAccess();
  return canUseAi && <FieldDescription>{t('wealth.manual.custom_assistant')}</FieldDescription>;
}
