import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { SidebarProvider } from '../ui/sidebar-provider.tsx';
import { FusedWorkspaceSwitcher, type FusedWorkspaceSwitcherProps } from './fused-workspace-switcher.tsx';
import { primaryWorkspaceLabel, workspaceTriggerMark } from './workspace-view.ts';

afterEach(cleanup);

const HOME = { id: 'home', name: 'Home' };
const FIRM = { id: 'firm', name: 'Firm' };
const CABIN = { id: 'cabin', name: 'Cabin' };

const row = (name: string) => screen.findByRole('menuitem', { name });
const press = async (name: string) => userEvent.click(await row(name));
const open = () => userEvent.click(screen.getByRole('button'));

async function openMenu(facts: Partial<FusedWorkspaceSwitcherProps> = {}) {
  const props: FusedWorkspaceSwitcherProps = {
    loading: false,
    primaryLabel: 'Cabin',
    primaryLabelLoading: false,
    activeProject: CABIN,
    activeOrg: HOME,
    organizations: [HOME, FIRM],
    activeOrgId: HOME.id,
    projects: [CABIN],
    activeProjectId: CABIN.id,
    projectsUnavailable: false,
    restoreTriggerFocus: false,
    onSelectOrganization: vi.fn(),
    onSelectProject: vi.fn(),
    onCreateProject: vi.fn(),
    onCreateOrg: vi.fn(),
    onOpenOrgSettings: vi.fn(),
    ...facts,
  };
  render(<FusedWorkspaceSwitcher {...props} />, { wrapper: SidebarProvider });
  await open();
  return { ...props, menu: await screen.findByRole('menu') };
}

it('stays open over a change of workspace, reports only a real one, and closes on a project', async () => {
  const { onSelectOrganization, onSelectProject } = await openMenu();
  for (const name of ['Home', 'Home', 'Home', 'Firm']) await press(name);
  expect(onSelectOrganization).toHaveBeenCalledExactlyOnceWith('firm');
  expect(document.activeElement).toBe(await row('Home'));
  await press('Cabin');
  expect(onSelectProject).toHaveBeenCalledExactlyOnceWith('cabin');
  await waitFor(() => expect(screen.queryByRole('menu')).toBeNull());
});

it('opens on the projects again, wherever it was left', async () => {
  await openMenu();
  await press('Home');
  await press('Organization settings');
  await waitFor(() => expect(screen.queryByRole('menu')).toBeNull());
  await open();
  await row('New project');
});

it.each<[Partial<FusedWorkspaceSwitcherProps>, string]>([
  [{}, 'HHomeProjectsNo projects yetNew project'],
  [{ primaryLabelLoading: true }, 'HHomeProjectsNew project'],
  [{ projectsUnavailable: true }, 'HHomeProjectsProjects are unavailable right nowNew project'],
  [
    { activeOrg: null, activeOrgId: null, organizations: [] },
    'ProjectsOrganizationsNo organizationsAdd organization',
  ],
])('without projects and with %j it reads "%s"', async (facts, text) => {
  expect((await openMenu({ projects: [], ...facts })).menu.textContent).toBe(text);
});

it.each([
  [true, 'Cabin', 1, 'Cabin'],
  [true, undefined, 1, 'projects.switcher.no_project'],
  [false, 'Cabin', 1, 'sidebar.organizations'],
  [false, undefined, 0, 'sidebar.no_organizations'],
])(
  'in a workspace: %s, in %s, member of %i, is labelled "%s"',
  (hasActiveOrg, activeProjectName, organizationCount, label) => {
    const keys = {
      noProject: 'projects.switcher.no_project',
      organizations: 'sidebar.organizations',
      noOrganizations: 'sidebar.no_organizations',
    } as const;
    expect(
      primaryWorkspaceLabel(
        { t: (key) => key },
        { hasActiveOrg, activeProjectName, organizationCount, keys },
      ),
    ).toBe(label);
  },
);

it('shows the project’s logo, else the workspace’s, under its owner’s name', () => {
  const home = { ...HOME, logo: 'home.png' };
  expect(workspaceTriggerMark({ ...CABIN, logo: 'cabin.png' }, home)).toEqual({
    src: 'cabin.png',
    alt: 'Cabin',
  });
  expect(workspaceTriggerMark(CABIN, home)).toEqual({ src: 'home.png', alt: 'Home' });
});
