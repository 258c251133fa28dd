export interface ProjectRecord {
  id: string;
  name: string;
  logo?: string | null;
  createdAt: string;
  aiChangesWithoutApproval: boolean;
  /** Whether the reader may change `aiChangesWithoutApproval`. */
  canManage: boolean;
}

export interface ProjectRoutes {
  /** Those of the active workspace, oldest first. The read also creates the first of a workspace that has none. */
  '/projects': { get: { answer: { projects: ProjectRecord[] } } };
  /** Those of all the reader's workspaces. */
  '/projects/reachable': { get: { answer: { ids: string[] } } };
}
