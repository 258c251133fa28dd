import type { Superclass } from '../vocab/superclasses.ts';

/** The screens call these roles Owner, Editor and Viewer. */
export type WorkspaceRole = 'owner' | 'admin' | 'member';

/** The answer of GET and PATCH /wealth/settings. */
export interface WealthSettings {
  org: {
    organizationId?: string | null;
    baseCurrency: string;
    country?: string | null;
    /** Absent counts as true. */
    membersUseAiCredits?: boolean | null;
    analyticsOptOut: boolean;
  };
  user: { birthYear?: number | null; analyticsOptOut: boolean };
  workspace: {
    isPersonal: boolean;
    role: WorkspaceRole;
    /** The reader's role in each of their workspaces. */
    memberships?: { organizationId: string; role: WorkspaceRole }[] | null;
  };
  /** How many days may pass between two updates of a holding. */
  cadenceDefaults: Partial<Record<Superclass, number>>;
}

export interface WealthExportRequest {
  format: 'json' | 'csv';
}

export interface WealthSettingsPatch {
  org?: {
    baseCurrency?: string;
    country?: string | null;
    membersUseAiCredits?: boolean;
    analyticsOptOut?: boolean;
    cadenceOverride?: { superclass: Superclass; days: number };
  };
  user?: Partial<WealthSettings['user']>;
}
