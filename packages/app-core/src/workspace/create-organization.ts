import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import { randomSlug } from '@orvelle/utils/helpers/slugs.ts';
import { switchWorkspaceHere } from '../lib/workspace-guard.ts';

const MIN_NAME_LENGTH = 2;

interface CreateAnswer {
  data: { id: string } | null;
  error: { message?: string } | null;
}

export interface OrganizationCreator {
  organization: {
    create(fields: { name: string; slug: string }): Promise<CreateAnswer>;
    setActive(target: { organizationId: string }): Promise<unknown>;
  };
}

const NO_ANSWER: CreateAnswer = { data: null, error: null };

/** The message key of the rule that a trimmed name breaks. */
export function organizationNameError(name: string): MessageKey | null {
  if (name === '') return 'organization.errors.name_required';
  return name.length < MIN_NAME_LENGTH ? 'organization.errors.name_too_short' : null;
}

/** Creates a workspace and moves this window into it. Never rejects: without `data` nothing was created. */
export async function createOrganization({ organization }: OrganizationCreator, name: string) {
  let answer = NO_ANSWER;
  await switchWorkspaceHere(async () => {
    answer = await organization.create({ name, slug: randomSlug() }).catch(() => NO_ANSWER);
    if (!answer.data) return false;
    // The service has moved the session with the creation already.
    await organization.setActive({ organizationId: answer.data.id }).catch(() => {});
    return true;
  });
  return answer;
}
