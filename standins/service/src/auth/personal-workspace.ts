import { APIError } from 'better-auth/api';
import type { OrganizationOptions } from 'better-auth/plugins';

export const PERSONAL_REFUSAL = {
  code: 'PERSONAL_ORGANIZATION',
  message:
    'Your Personal workspace holds your own books, so it cannot be deleted, left or handed to someone else.',
};

const isPersonalSlug = (slug: string) => slug.startsWith('personal-');

function refuseSecondOwner(slug: string, role: string) {
  if (isPersonalSlug(slug) && role.includes('owner')) throw new APIError('FORBIDDEN', PERSONAL_REFUSAL);
}

/** A Personal workspace keeps its one owner, who therefore can't be removed from it either. */
export const personalWorkspaceHooks: OrganizationOptions['organizationHooks'] = {
  beforeCreateInvitation: async ({ organization, invitation }) =>
    refuseSecondOwner(organization.slug, invitation.role),
  beforeUpdateMemberRole: async ({ organization, newRole }) => refuseSecondOwner(organization.slug, newRole),
  // The slug is what tells a Personal workspace from the others, so no slug is ever changed.
  beforeUpdateOrganization: async ({ organization }) => {
    if (organization.slug !== undefined)
      throw new APIError('BAD_REQUEST', { code: 'SLUG_IS_FIXED', message: 'A workspace keeps its slug.' });
  },
};
