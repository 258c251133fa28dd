import { WorkspaceMark } from './workspace-mark.tsx';

export interface OrgSummary {
  id: string;
  name: string;
  logo?: string | null;
}

/** Decoration beside the name. Without a workspace it shows a person. */
export function OrgAvatar({
  organization,
  isActive,
}: {
  organization?: OrgSummary | null;
  isActive: boolean;
}) {
  // Even a workspace without a name has an initial.
  const name = organization ? organization.name || ' ' : undefined;
  return <WorkspaceMark size="row" fit="contain" src={organization?.logo} name={name} isActive={isActive} />;
}
