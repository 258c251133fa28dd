import type { ComponentType } from 'react';
import { clientConfig } from '../../lib/config.ts';
import { OrgSwitcherRow } from './org-switcher-row.tsx';

interface WorkspaceSwitcherProps {
  onCreateOrgAction(): void;
  onCreateProjectAction(): void;
}

/** Chosen once, so that the control reads the same things for the window's whole life. */
export const WorkspaceSwitcher: ComponentType<WorkspaceSwitcherProps> = clientConfig.multiTenant
  ? OrgSwitcherRow
  : () => null;
