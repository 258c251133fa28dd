import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import type { OrgSummary } from './org-avatar.tsx';

export type WorkspaceView = 'projects' | 'orgs';

/** Without a workspace the only move is to pick one. */
export const initialWorkspaceView = (activeOrgId: string | null): WorkspaceView =>
  activeOrgId === null ? 'orgs' : 'projects';

interface LabelInputs {
  hasActiveOrg: boolean;
  activeProjectName?: string;
  organizationCount: number;
  keys: Record<'noProject' | 'organizations' | 'noOrganizations', MessageKey>;
}

export function primaryWorkspaceLabel({ t }: Translator, inputs: LabelInputs): string {
  const { hasActiveOrg, activeProjectName, organizationCount, keys } = inputs;
  if (hasActiveOrg) return activeProjectName ?? t(keys.noProject);
  return t(organizationCount > 0 ? keys.organizations : keys.noOrganizations);
}

/** A workspace keeps its logo while the person moves between projects that have none. */
export function workspaceTriggerMark(project: OrgSummary | null, organization: OrgSummary | null) {
  const owner = project?.logo ? project : organization;
  return { src: owner?.logo || null, alt: owner?.name ?? '' };
}
