import { Mark } from '@orvelle/ui/components/app/mark.tsx';
import { PageContent, PageHeader } from '@orvelle/ui/components/ui/page.tsx';
import { AppScrollArea } from '@orvelle/ui/components/ui/scroll-area.tsx';
import { Sidebar, SidebarInset, SidebarTrigger } from '@orvelle/ui/components/ui/sidebar.tsx';
import { SidebarMenu, SidebarMenuButton, SidebarMenuItem } from '@orvelle/ui/components/ui/sidebar-menu.tsx';
import { SidebarProvider } from '@orvelle/ui/components/ui/sidebar-provider.tsx';
import {
  SidebarContent,
  SidebarFooter,
  SidebarGroup,
  SidebarHeader,
} from '@orvelle/ui/components/ui/sidebar-sections.tsx';
import { useIsMobile } from '@orvelle/ui/hooks/use-is-mobile.ts';
import { useSyncExternalStore } from 'react';
import type { Section } from './section.ts';
import { ThemeSwitch } from './theme-switch.tsx';

const sections = Object.entries(
  import.meta.glob<Section>('./sections/*.tsx', { eager: true, import: 'section' }),
).map(([path, section]) => ({ ...section, hash: `#${path.slice('./sections/'.length, -'.tsx'.length)}` }));

function onHashChange(listener: () => void) {
  addEventListener('hashchange', listener);
  return () => removeEventListener('hashchange', listener);
}

export function KitPage() {
  const isMobile = useIsMobile();
  const asked = useSyncExternalStore(onHashChange, () => location.hash);
  // Whatever follows a "?" only makes the address new, so that the section starts over.
  const [wanted] = asked.split('?');
  const { hash, title, Specimens } = sections.find((section) => section.hash === wanted) ?? sections[0]!;
  return (
    <SidebarProvider className="h-svh">
      <KitSidebar activeHash={hash} />
      <SidebarInset className="@container/main">
        <AppScrollArea key={asked} className="flex-1">
          <PageContent className="flex flex-col gap-6">
            <PageHeader title={title} actions={isMobile && <SidebarTrigger />} />
            <div className="grid grid-cols-[repeat(auto-fill,minmax(min(24rem,100%),1fr))] gap-8">
              <Specimens />
            </div>
          </PageContent>
        </AppScrollArea>
      </SidebarInset>
    </SidebarProvider>
  );
}

function KitSidebar({ activeHash }: { activeHash: string }) {
  return (
    <Sidebar collapsible="icon">
      <SidebarHeader className="flex-row items-center justify-between">
        <p className="flex h-10 items-center gap-2 pl-2 text-base font-semibold whitespace-nowrap rail:hidden">
          <Mark className="size-5" />
          Orvelle kit
        </p>
        <SidebarTrigger />
      </SidebarHeader>
      <SidebarContent role="navigation" aria-label="Sections">
        <SidebarGroup>
          <SidebarMenu>
            {sections.map(({ hash, title, icon: Icon }) => (
              <SidebarMenuItem key={hash}>
                <SidebarMenuButton
                  isActive={hash === activeHash}
                  tooltip={title}
                  render={<a href={hash} aria-current={hash === activeHash ? 'page' : undefined} />}
                >
                  <Icon />
                  <span>{title}</span>
                </SidebarMenuButton>
              </SidebarMenuItem>
            ))}
          </SidebarMenu>
        </SidebarGroup>
      </SidebarContent>
      <SidebarFooter>
        <ThemeSwitch />
      </SidebarFooter>
    </Sidebar>
  );
}
