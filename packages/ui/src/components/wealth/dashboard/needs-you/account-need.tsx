import { type AccountNeedsRow, accountUpdateDraftValues } from '@orvelle/app-core/wealth/needs-you-rows.ts';
import { accountLine, type Wording } from '@orvelle/app-core/wealth/needs-you-words.ts';
import { ImagePlus } from 'lucide-react';
import { useId } from 'react';
import { useChatDraftOpener } from '../../use-chat-draft.ts';
import { useWorkspaceAccess } from '../../workspace-access.tsx';
import { Need, NeedButton, NeedTitle } from './need.tsx';

/** One statement brings all holdings of an account up to date, and it is the assistant that reads it. */
export function AccountNeed({ row, wording }: { row: AccountNeedsRow; wording: Wording }) {
  const { t } = wording;
  const titleId = useId();
  const { canUseAi } = useWorkspaceAccess();
  const { openWithDraft } = useChatDraftOpener();
  return (
    <Need title={<NeedTitle id={titleId}>{row.account}</NeedTitle>} line={accountLine(row, wording)}>
      {canUseAi && (
        <NeedButton
          aria-describedby={titleId}
          onClick={() => openWithDraft(t('wealth.needs.account.draft', accountUpdateDraftValues(row)))}
        >
          <ImagePlus />
          {t('wealth.needs.account.update')}
        </NeedButton>
      )}
    </Need>
  );
}
