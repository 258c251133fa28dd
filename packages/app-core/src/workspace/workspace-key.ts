export interface WorkspaceIdentity {
  organizationId: string | null;
  projectId: string | null;
}

export interface WorkspaceState extends WorkspaceIdentity {
  hasProject: boolean;
  /** The project store is still loading. */
  pending: boolean;
  /** The project store could not be read. */
  unavailable: boolean;
  hasActiveOrg: boolean;
  /** The list of memberships has settled. */
  orgsResolved: boolean;
}

/** The workspace of a build that doesn't scope its data by project: settled for good. */
export const UNSCOPED_WORKSPACE: Readonly<WorkspaceState> = {
  projectId: null,
  organizationId: null,
  hasProject: false,
  pending: false,
  unavailable: false,
  hasActiveOrg: false,
  orgsResolved: true,
};

/** No id holds a colon, so no two workspaces share a key. */
export const workspaceKey = ({ organizationId, projectId }: WorkspaceIdentity) =>
  `${organizationId ?? '-'}:${projectId ?? '-'}`;
