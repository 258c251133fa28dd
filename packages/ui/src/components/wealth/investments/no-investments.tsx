import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { ChartLine, Plus } from 'lucide-react';
import { Button } from '../../ui/button.tsx';
import { EmptyState } from '../../ui/empty-state.tsx';
import { takeLostFocus } from '../../ui/page.tsx';
import { useManualAddDialog } from '../add-holding/manual-add-context.tsx';
import { useWealthHost } from '../host.tsx';
import { useChatDraftOpener } from '../use-chat-draft.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';

export function NoInvestments() {
  const t = useTranslations();
  const addHolding = useWayToAdd();
  return (
    <EmptyState
      ref={takeLostFocus}
      variant="card"
      icon={ChartLine}
      title={t('wealth.investments.empty')}
      description={t('wealth.investments.empty_body')}
      action={
        addHolding && (
          <Button onClick={addHolding}>
            <Plus />
            {t('wealth.dashboard.add_holding')}
          </Button>
        )
      }
    />
  );
}

/** Opens the chat, or the form in a build that has no assistant. */
function useWayToAdd() {
  const { hasAssistant } = useWealthHost();
  const { readOnly, canUseAi } = useWorkspaceAccess();
  const { openToTalk } = useChatDraftOpener();
  const { openDialog } = useManualAddDialog();

  if (readOnly) return null;
  if (!hasAssistant) return () => openDialog();
  return canUseAi ? openToTalk : null;
}
