import type { EntityDetailsSheet } from '@orvelle/app-core/admin/use-entity-details-sheet.ts';
import { useModals } from '@orvelle/app-core/seams/seams.tsx';
import { OrgDetailsSheet } from './organizations/org-details-sheet.tsx';
import { useAdminUserActions } from './users/use-admin-user-actions.ts';
import { UserDetailsSheet } from './users/user-details-sheet.tsx';

/** The two sheets that a row of a log can open. */
export function EntitySheets({ entity }: { entity: EntityDetailsSheet }) {
  const modals = useModals();
  const actions = useAdminUserActions();
  return (
    <>
      <UserDetailsSheet
        user={entity.selectedUser}
        open={entity.userSheetOpen}
        onOpenChange={entity.setOpen}
        actions={actions}
      />
      <OrgDetailsSheet
        organization={entity.selectedOrg}
        open={entity.orgSheetOpen}
        onOpenChange={entity.setOpen}
        onDeleteAction={(organization) => {
          modals.open('delete-org', { organization });
          entity.setOpen(false);
        }}
      />
    </>
  );
}
