import { type AccountNeedsRow, accountUpdateDraftValues } from '@orvelle/app-core/wealth/needs-you-rows.ts';
import { accountLine, type Wording } from '@orvelle/app-core/wealth/needs-you-words.ts';
import { config } from '@orvelle/config/app-config.ts';
import { ImagePlus } from 'lucide-react';
import { useId } from 'react';
import { useChatDraftOpener } from '../../use-chat-draft.ts';
import { useWorkspaceAccess } from '../../workspace-access.tsx';
import { Need, NeedButton, NeedLink, NeedTitle } from './need.tsx';

const DUE_HOLDINGS = `${config.routes.holdings}?filter=needs-update`;

/** The assistant brings a whole account up to date from one statement. Without it, that is done in the list. */
export function AccountNeed({ row, wording }: { row: AccountNeedsRow; wording: Wording }) {
  const { t } = wording;
  const titleId = useId();
  const { canUseAi } = useWorkspaceAccess();
  const { openWithDraft } = useChatDraftOpener();
  return (
    <Need title={<NeedTitle id={titleId}>{row.account}</NeedTitle>} line={accountLine(row, wording)}>
      {canUseAi ? (
        <NeedButton
          aria-describedby={titleId}
          onClick={() => openWithDraft(t('wealth.needs.account.draft', accountUpdateDraftValues(row)))}
        >
          <ImagePlus />
          {t('wealth.needs.account.update')}
        </NeedButton>
      ) : (
        <NeedLink aria-describedby={titleId} href={DUE_HOLDINGS}>
          {t('wealth.needs.action.open')}
        </NeedLink>
      )}
    </Need>
  );
}
