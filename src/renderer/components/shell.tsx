import { SidebarInset } from '@orvelle/ui/components/ui/sidebar.tsx';
import { SidebarProvider } from '@orvelle/ui/components/ui/sidebar-provider.tsx';
import { type ReactNode, useState } from 'react';
import { readSidebarOpen, writeSidebarOpen } from '../lib/sidebar-state.ts';
import { RoutedArea } from './routed-area.tsx';
import { AppSidebar } from './sidebar/app-sidebar.tsx';
import { WorkspaceGuard } from './workspace-guard.tsx';

/** The frame around every screen. It has no top bar and no padding: each screen brings its own column. */
export function Shell() {
  return (
    <SidebarFrame>
      <WorkspaceGuard />
      <AppSidebar />
      <SidebarInset>
        <div className="flex min-h-0 flex-1">
          <RoutedArea />
        </div>
      </SidebarInset>
    </SidebarFrame>
  );
}

function SidebarFrame({ children }: { children: ReactNode }) {
  const [open, setOpen] = useState(readSidebarOpen);
  const onOpenChange = (next: boolean) => {
    setOpen(next);
    writeSidebarOpen(next);
  };
  return (
    <SidebarProvider
      open={open}
      onOpenChange={onOpenChange}
      className="h-[calc(100svh-var(--window-title-bar-height))]"
    >
      {children}
    </SidebarProvider>
  );
}
