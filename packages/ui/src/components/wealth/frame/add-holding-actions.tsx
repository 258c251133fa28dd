import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { MessageCircle, Plus } from 'lucide-react';
import { cx } from '../../../lib/cx.ts';
import { Button, type ButtonProps } from '../../ui/button.tsx';
import { useManualAddDialog } from '../add-holding/manual-add-context.tsx';
import { useChatDraftOpener } from '../use-chat-draft.ts';
import { ReadOnlyNotice, useWorkspaceAccess } from '../workspace-access.tsx';

/** The two ways into a new holding, as one pair, so that every screen offers the same. */
export function AddHoldingActions({ size, className }: Pick<ButtonProps, 'size' | 'className'>) {
  const t = useTranslations();
  const { readOnly, canUseAi } = useWorkspaceAccess();
  const { openToTalk } = useChatDraftOpener();
  const { openDialog } = useManualAddDialog();
  if (readOnly) return <ReadOnlyNotice className={className} />;
  return (
    <div className={cx('flex flex-wrap items-center gap-2', className)}>
      {canUseAi && (
        <Button variant="secondary" size={size} onClick={openToTalk}>
          <MessageCircle />
          {t('wealth.dashboard.add_holding_chat')}
        </Button>
      )}
      <Button size={size} onClick={() => openDialog()}>
        <Plus />
        {t('wealth.dashboard.add_holding')}
      </Button>
    </div>
  );
}
