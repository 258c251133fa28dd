import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { switchSucceeded, switchWorkspaceHere } from '@orvelle/app-core/lib/workspace-guard.ts';
import type { AuthOrganization } from '@orvelle/app-core/seams/auth-seam.ts';
import type { KeyIn } from '@orvelle/i18n/lib/message-key.ts';
import { toast } from 'sonner';
import type { OrgSummary } from './org-avatar.tsx';

const TOAST_ID = 'workspace-switch-failed';

/** Switches as this window's own act, so that it is not reported as made elsewhere, and tells of a refusal. */
export function useOrganizationSwitch(client: AuthOrganization, { t }: Translator<KeyIn<'sidebar'>>) {
  const activeId = client.useActiveOrganization().data?.id;
  return async ({ id, name }: OrgSummary) => {
    if (id === activeId) return;
    const run = () =>
      client.organization.setActive({ organizationId: id }).then(switchSucceeded, () => false);
    if (await switchWorkspaceHere(run, id)) toast.dismiss(TOAST_ID);
    else toast.error(t('switch_failed', { name }), { id: TOAST_ID });
  };
}
