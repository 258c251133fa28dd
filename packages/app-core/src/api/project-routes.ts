import type { Outlines } from './outline.ts';

export interface ProjectRecord {
  id: string;
  name: string;
  logo?: string | null;
  createdAt?: string | null;
  aiChangesWithoutApproval: boolean;
  /** Whether the reader may change `aiChangesWithoutApproval`. */
  canManage: boolean;
}

/** Only what is present is written. An empty `logo` removes it. */
export interface ProjectUpdate {
  name?: string;
  logo?: string;
  aiChangesWithoutApproval?: boolean;
}

export interface ProjectRoutes {
  /** The projects of the active workspace, oldest first. Where there is none, the read creates one. */
  '/projects': { get: { answer: { projects: ProjectRecord[] } }; post: { json: { name: string } } };
  '/projects/:id': { put: { json: ProjectUpdate }; delete: object };
  /** The projects of all workspaces that the reader is in. */
  '/projects/reachable': { get: { answer: { ids: string[] } } };
}

export const projectAnswers = {
  '/projects': {
    projects: [
      {
        id: 'string',
        name: 'string',
        aiChangesWithoutApproval: 'boolean',
        canManage: 'boolean',
      },
    ],
  },
  '/projects/reachable': { ids: ['string'] },
} satisfies Outlines<ProjectRoutes>;
