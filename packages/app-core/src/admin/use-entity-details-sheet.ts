import { useCallback, useRef, useState } from 'react';
import type { ApiClient } from '../api/api-routes.ts';
import { readAnswer } from '../api/read-answer.ts';
import { useApiClient } from '../api/use-api-client.ts';
import type { AdminOrganizationRow, AdminUserRow } from './admin-rows.ts';
import { toOrganizationRow } from './queries/organizations.ts';
import { toAdminUserRow } from './queries/users.ts';

interface Entity {
  id: string;
  type: string;
}

type Details = { user: AdminUserRow } | { organization: AdminOrganizationRow };

/** Null for every kind of failure: no sheet shows an existing account as empty. */
async function readEntity({ admin }: ApiClient, { id, type }: Entity): Promise<Details | null> {
  try {
    if (type === 'user') {
      const { user } = await readAnswer(admin.users[':id'].$get({ param: { id } }));
      return user ? { user: toAdminUserRow(user) } : null;
    }
    if (type !== 'organization') return null;
    const { organization } = await readAnswer(admin.organizations[':id'].$get({ param: { id } }));
    return organization ? { organization: toOrganizationRow(organization) } : null;
  } catch {
    return null;
  }
}

export type EntityDetailsSheet = ReturnType<typeof useEntityDetailsSheet>;

/** The account or workspace behind a row of a log, which is read when it is clicked. */
export function useEntityDetailsSheet() {
  const client = useApiClient();
  const [selectedUser, setSelectedUser] = useState<AdminUserRow | null>(null);
  const [selectedOrg, setSelectedOrg] = useState<AdminOrganizationRow | null>(null);
  const [userSheetOpen, setUserSheetOpen] = useState(false);
  const [orgSheetOpen, setOrgSheetOpen] = useState(false);
  const [loadingEntityId, setLoadingEntityId] = useState<string | null>(null);
  const isOpening = useRef(false);
  /** Replaced by each click that lands and by each reload, so a reload can tell that it has been overtaken. */
  const shown = useRef<Entity | null>(null);

  const show = useCallback((details: Details) => {
    if ('user' in details) setSelectedUser(details.user);
    else setSelectedOrg(details.organization);
    setUserSheetOpen('user' in details);
    setOrgSheetOpen('organization' in details);
  }, []);

  const handleEntityClick = useCallback(
    async (id: string, type: string) => {
      if (isOpening.current) return;
      isOpening.current = true;
      setLoadingEntityId(id);
      const details = await readEntity(client, { id, type });
      isOpening.current = false;
      setLoadingEntityId(null);
      if (!details) return;
      shown.current = { id, type };
      show(details);
    },
    [client, show],
  );

  const reloadSelected = useCallback(async () => {
    if (!shown.current) return;
    const asked = { ...shown.current };
    shown.current = asked;
    const details = await readEntity(client, asked);
    if (details && shown.current === asked) show(details);
  }, [client, show]);

  return {
    selectedUser,
    selectedOrg,
    userSheetOpen,
    orgSheetOpen,
    setUserSheetOpen,
    setOrgSheetOpen,
    loadingEntityId,
    handleEntityClick,
    reloadSelected,
  };
}
