import { useLatchedFlag } from '@orvelle/app-core/hooks/use-latched-flag.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useOrganizationSettingsOpener } from '@orvelle/app-core/sidebar/use-organization-settings-opener.ts';
import { activeProjectOf } from '@orvelle/app-core/workspace/project-store-state.ts';
import { isDesktopSettingsFeatureEnabled } from '@orvelle/config/settings-tabs.ts';
import { FusedWorkspaceSwitcher } from '@orvelle/ui/components/app/fused-workspace-switcher.tsx';
import { useOrganizationSwitch } from '@orvelle/ui/components/app/use-organization-switch.ts';
import { primaryWorkspaceLabel } from '@orvelle/ui/components/app/workspace-view.ts';
import { authClient } from '../../lib/auth-client.ts';
import { projectStore } from '../../lib/projects/project-store.ts';
import { useProjectState } from '../../lib/workspace/use-project-state.ts';

const LABEL_KEYS = {
  noProject: 'projects.switcher.no_project',
  organizations: 'sidebar.organizations',
  noOrganizations: 'sidebar.no_organizations_short',
} as const;

interface FusedSwitcherRowProps {
  onCreateOrgAction(): void;
  onCreateProjectAction(): void;
}

export function FusedSwitcherRow({ onCreateOrgAction, onCreateProjectAction }: FusedSwitcherRowProps) {
  const t = useTranslations();
  const memberships = authClient.useListOrganizations();
  const { data: activeOrg, isPending } = authClient.useActiveOrganization();
  const state = useProjectState();
  const switchTo = useOrganizationSwitch(authClient);
  const openSettings = useOrganizationSettingsOpener('desktop', isDesktopSettingsFeatureEnabled);
  // Once all has loaded, this stays true: a switch of workspace loads the projects again, and the menu that it
  // was made in is still open.
  const hasSettled = useLatchedFlag(!memberships.isPending && !isPending && state.status !== 'loading');
  if (state.status === 'off' || state.status === 'signed-out') return null;

  const organizations = memberships.data ?? [];
  const activeProject = activeProjectOf(state);
  const primaryLabel = primaryWorkspaceLabel(
    { t },
    {
      hasActiveOrg: activeOrg !== null,
      activeProjectName: activeProject?.name,
      organizationCount: organizations.length,
      keys: LABEL_KEYS,
    },
  );

  function selectOrganization(id: string) {
    const target = organizations.find((organization) => organization.id === id);
    if (target) void switchTo(target);
  }

  return (
    <FusedWorkspaceSwitcher
      loading={!hasSettled}
      primaryLabel={primaryLabel}
      primaryLabelLoading={state.status === 'loading' && activeOrg !== null}
      activeProject={activeProject}
      activeOrg={activeOrg}
      organizations={organizations}
      activeOrgId={activeOrg?.id ?? null}
      onSelectOrganization={selectOrganization}
      projects={state.projects}
      activeProjectId={state.activeProjectId}
      onSelectProject={projectStore.setActiveProject}
      projectsUnavailable={state.status === 'unavailable'}
      onCreateProject={onCreateProjectAction}
      onCreateOrg={onCreateOrgAction}
      onOpenOrgSettings={openSettings}
      restoreTriggerFocus={false}
      labels={{
        organizations: t('sidebar.organizations'),
        noOrganizations: t('sidebar.no_organizations'),
        organizationSettings: t('sidebar.organization_settings'),
        addOrganization: t('sidebar.add_organization'),
        projects: t('projects.switcher.label'),
        noProjects: t('projects.switcher.empty'),
        projectsUnavailable: t('projects.switcher.unavailable'),
        newProject: t('projects.switcher.new_project'),
      }}
    />
  );
}
