import type { ComponentType } from 'react';
import { clientConfig } from '../../lib/config.ts';
import { FusedSwitcherRow } from './fused-switcher-row.tsx';
import { OrgSwitcherRow } from './org-switcher-row.tsx';
import { ProjectSwitcher } from './project-switcher.tsx';

export interface WorkspaceSwitcherProps {
  onCreateOrgAction(): void;
  onCreateProjectAction(): void;
}

function controlOfThisBuild(): ComponentType<WorkspaceSwitcherProps> {
  if (clientConfig.multiTenant) return clientConfig.projectsEnabled ? FusedSwitcherRow : OrgSwitcherRow;
  return clientConfig.projectsEnabled ? ProjectSwitcher : () => null;
}

/** Chosen once, so that the control reads the same things for the window's whole life. */
export const WorkspaceSwitcher = controlOfThisBuild();
