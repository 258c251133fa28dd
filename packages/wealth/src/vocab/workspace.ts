import { guard } from './guard.ts';

const WORKSPACE_KINDS = ['PERSONAL', 'SHARED', 'COMPANY'] as const;
/** @public */
export const isWorkspaceKind = guard(WORKSPACE_KINDS);

/** What became of the credit grant at sign-up. */
const GRANT_OUTCOMES = ['GRANTED', 'REFUSED_DISPOSABLE', 'REFUSED_BUDGET'] as const;
/** @public */
export const isGrantOutcome = guard(GRANT_OUTCOMES);
