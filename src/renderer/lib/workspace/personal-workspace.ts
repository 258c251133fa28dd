import type { OrganizationRecord } from '@orvelle/app-core/workspace/use-adopt-organization.ts';
import { personalSlug } from '@orvelle/utils/helpers/slugs.ts';
import { api } from '../api.ts';
import { authClient } from '../auth-client.ts';

/** The id of the reader's own Personal workspace, or null when it can't be told. */
export async function personalWorkspace(memberships: readonly OrganizationRecord[]): Promise<string | null> {
  const userId = (await authClient.getSession()).data?.user.id;
  const bySlug = userId && memberships.find(({ slug }) => slug === personalSlug(userId));
  if (bySlug) return bySlug.id;

  // An older workspace may have another slug. The service takes a session without a workspace to be in the
  // Personal one, and then names it.
  const response = await api.wealth.settings.$get();
  if (!response.ok) return null;
  const { org, workspace } = await response.json();
  return (workspace.isPersonal && org.organizationId) || null;
}
