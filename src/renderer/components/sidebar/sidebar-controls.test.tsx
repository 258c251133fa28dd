// The controls that this build switches off, and that no end-to-end run can therefore reach.
import { LocaleContext } from '@orvelle/app-core/i18n/locale-context.ts';
import { OFF_STATE, type ProjectStoreState } from '@orvelle/app-core/workspace/project-store-state.ts';
import { SidebarProvider } from '@orvelle/ui/components/ui/sidebar-provider.tsx';
import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import type { ReactNode } from 'react';
import { afterEach, expect, it, vi } from 'vitest';
import { InEnglish } from '../../test-routes.tsx';
import { CreditsPill } from './credits-display.tsx';
import { LangSwitcher } from './lang-switcher.tsx';
import { ProjectMenu } from './project-switcher.tsx';

afterEach(cleanup);

function draw(control: ReactNode, setLocale = vi.fn()) {
  return render(
    <InEnglish>
      <LocaleContext value={{ locale: 'en', locales: ['en', 'xx'], setLocale }}>
        <SidebarProvider>{control}</SidebarProvider>
      </LocaleContext>
    </InEnglish>,
  ).container;
}

const plan = { planCredits: 149.960378, planExpiresAt: '2026-09-04T23:30:00Z' };

it.each([
  [{ credits: 18.4 }, 'Balance $18.40'],
  [{ credits: 0.5 }, 'Balance $0.50 Running low'],
  [{ credits: 0 }, 'Balance $0.00 No balance left'],
  [{ credits: -0.5 }, 'Balance -$0.50 Balance owed - add funds to continue'],
  [{ credits: 200, ...plan }, 'Balance $200.00149.96 of these reset on Sep 4, 2026'],
  [{ credits: 0, isLoading: true, ...plan }, 'Balance '],
  [{ credits: null }, ''],
])('the balance %j reads "%s"', (billing, text) => {
  expect(draw(<CreditsPill isLoading={false} {...billing} />).textContent).toBe(text);
});

it.each<[ProjectStoreState['status'], string]>([
  ['off', ''],
  ['signed-out', ''],
  ['loading', ''],
  ['unavailable', 'Projects could not be loaded.'],
  ['resolved', 'No project'],
])('projects that are %s read "%s"', (status, text) => {
  const menu = <ProjectMenu state={{ ...OFF_STATE, status }} onChoose={vi.fn()} onCreate={vi.fn()} />;
  expect(draw(menu).textContent).toBe(text);
});

it('reports the choice of a project, of the active one too', async () => {
  const onChoose = vi.fn();
  const projects = [{ id: 'p1', name: 'Cabin' }];
  const state = { ...OFF_STATE, status: 'resolved', projects, activeProjectId: 'p1' } as const;
  draw(<ProjectMenu state={state} onChoose={onChoose} onCreate={vi.fn()} />);
  await userEvent.click(screen.getByRole('button', { name: 'Cabin' }));
  await userEvent.click(await screen.findByRole('menuitem', { name: 'Cabin', current: true }));
  expect(onChoose).toHaveBeenCalledWith('p1');
});

it('offers each language by its own name, or else by its code', async () => {
  const setLocale = vi.fn();
  draw(<LangSwitcher />, setLocale);
  await userEvent.click(screen.getByRole('button', { name: 'Language: English' }));
  await userEvent.click(await screen.findByRole('menuitem', { name: 'XX' }));
  expect(setLocale).toHaveBeenCalledWith('xx');
});
