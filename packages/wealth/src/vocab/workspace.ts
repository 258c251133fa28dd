import { guard } from './guard.ts';

export const WORKSPACE_KINDS = ['PERSONAL', 'SHARED', 'COMPANY'] as const;
export type WorkspaceKind = (typeof WORKSPACE_KINDS)[number];
/** @public */
export const isWorkspaceKind = guard(WORKSPACE_KINDS);

/** What became of the credit grant at sign-up. */
export const GRANT_OUTCOMES = ['GRANTED', 'REFUSED_DISPOSABLE', 'REFUSED_BUDGET'] as const;
export type GrantOutcome = (typeof GRANT_OUTCOMES)[number];
/** @public */
export const isGrantOutcome = guard(GRANT_OUTCOMES);
