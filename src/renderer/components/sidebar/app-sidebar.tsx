import { useSidebarActive } from '@orvelle/app-core/hooks/use-sidebar-active.ts';
import { useHostSeam } from '@orvelle/app-core/seams/seams.tsx';
import { useSidebarNavigation } from '@orvelle/app-core/sidebar/use-sidebar-navigation.ts';
import { isSidebarFeatureEnabled } from '@orvelle/config/sidebar-flags.ts';
import { Logo } from '@orvelle/ui/components/app/logo.tsx';
import { NavCategory, NavMain } from '@orvelle/ui/components/app/nav/nav-main.tsx';
import { SidebarGroupsProvider } from '@orvelle/ui/components/app/nav/sidebar-groups.tsx';
import { Sidebar, SidebarTrigger } from '@orvelle/ui/components/ui/sidebar.tsx';
import { SidebarContent, SidebarFooter, SidebarHeader } from '@orvelle/ui/components/ui/sidebar-sections.tsx';
import { useTranslations } from 'use-intl';
import { clientConfig } from '../../lib/config.ts';
import { readSidebarGroups, writeSidebarGroups } from '../../lib/sidebar-state.ts';
import { useRoutePathname } from '../../router.ts';
import { sidebarConfig } from './sidebar-config.ts';
import { renderSidebarLink } from './sidebar-link.tsx';

export function AppSidebar() {
  const t = useTranslations();
  const { navMain, categories, navSecondary, visibleItems } = useViewerNavigation();
  const isActive = useSidebarActive(useRoutePathname(), visibleItems);
  const seams = { renderLink: renderSidebarLink, resolveTitle: t, isActive };

  return (
    <SidebarGroupsProvider
      initialGroups={readSidebarGroups}
      onChange={writeSidebarGroups}
      expand={sidebarConfig.expand}
    >
      <Sidebar collapsible="icon">
        <nav aria-label={t('app.navigation')} className="flex min-h-0 flex-1 flex-col">
          <SidebarHeader className="gap-1">
            <div className="flex h-10 items-center justify-between gap-2 pl-2 rail:pl-0">
              <Logo name={clientConfig.productName} className="rail:hidden" />
              <SidebarTrigger />
            </div>
          </SidebarHeader>
          <SidebarContent>
            <NavMain items={navMain} {...seams} />
            {categories.map((category) => (
              <NavCategory key={category.title} category={category} tooltip {...seams} />
            ))}
          </SidebarContent>
          <SidebarFooter className="gap-1 short:gap-0.5">
            {navSecondary.length > 0 && <NavMain flat items={navSecondary} {...seams} />}
          </SidebarFooter>
        </nav>
      </Sidebar>
    </SidebarGroupsProvider>
  );
}

function useViewerNavigation() {
  const userRole = useHostSeam().useRole() ?? undefined;
  return useSidebarNavigation({
    items: sidebarConfig.navMain,
    categories: sidebarConfig.categories,
    navSecondary: sidebarConfig.navSecondary,
    gates: { requires: isSidebarFeatureEnabled, userRole },
  });
}
