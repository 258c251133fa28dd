import {
  OFF_STATE,
  type ProjectStoreState,
  projectFacts,
} from '@orvelle/app-core/workspace/project-store-state.ts';
import { UNSCOPED_WORKSPACE } from '@orvelle/app-core/workspace/workspace-key.ts';
import { expect, it } from 'vitest';
import {
  activeWorkspaceKey,
  isWorkspaceKnown,
  isWorkspaceReadable,
  type WorkspaceProgress,
  workspaceNotice,
} from './workspace-rules.ts';

const scoped = { projectScoped: true, multiTenant: true };
const unscoped = { projectScoped: false, multiTenant: true };

it.each<[Partial<WorkspaceProgress>, boolean]>([
  [{}, true],
  [{ storeStatus: 'unavailable' }, true],
  [{ storeStatus: 'loading', pending: true }, false],
  [{ storeStatus: 'signed-out', orgsResolved: false }, true],
  [{ orgsResolved: false }, false],
  [{ hasActiveOrg: false, adoptionPending: true }, false],
  [{ hasActiveOrg: false }, true],
])('with %o the workspace of a scoped build is known: %s', (change, isKnown) => {
  const progress: WorkspaceProgress = {
    pending: false,
    hasActiveOrg: true,
    orgsResolved: true,
    adoptionPending: false,
    storeStatus: 'resolved',
    ...change,
  };
  expect(isWorkspaceKnown(progress, scoped)).toBe(isKnown);
  expect(isWorkspaceKnown(progress, unscoped)).toBe(true);
});

it.each<[Partial<ProjectStoreState>, typeof scoped, unknown[]]>([
  [{ status: 'off' }, unscoped, ['org:-', true, null]],
  [{ status: 'loading' }, scoped, [null, false, null]],
  [{ status: 'resolved', activeProjectId: 'garden' }, scoped, ['org:garden', true, null]],
  [{ status: 'resolved' }, scoped, ['org:-', false, 'no_project']],
  [{ status: 'unavailable' }, scoped, ['org:-', false, 'offline']],
])('derives key, readability and notice from a store in %o', (state, build, expected) => {
  const workspace = {
    ...UNSCOPED_WORKSPACE,
    organizationId: 'org',
    ...projectFacts({ ...OFF_STATE, ...state }),
  };
  expect([
    activeWorkspaceKey(workspace),
    isWorkspaceReadable(workspace, build),
    workspaceNotice(workspace, build),
  ]).toEqual(expected);
});
