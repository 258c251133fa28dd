import { CommandPaletteProvider } from '@orvelle/ui/components/app/command-palette-context.tsx';
import { SidebarInset } from '@orvelle/ui/components/ui/sidebar.tsx';
import { SidebarProvider } from '@orvelle/ui/components/ui/sidebar-provider.tsx';
import { ManualAddDialogProvider } from '@orvelle/ui/components/wealth/add-holding/manual-add-context.tsx';
import { type ReactNode, useState } from 'react';
import { clientConfig } from '../lib/config.ts';
import { readSidebarOpen, writeSidebarOpen } from '../lib/sidebar-state.ts';
import { AddByHandDialog } from '../wealth/add-by-hand-dialog.tsx';
import { DesktopWealthHostProvider } from '../wealth/desktop-wealth-host.tsx';
import { AgentsPaletteCommands } from './command-palette/ai-commands.tsx';
import { CommandPalette } from './command-palette/command-palette.tsx';
import { DropAnywhere } from './drop-anywhere-binding.tsx';
import { RoutedArea } from './routed-area.tsx';
import { SidePanelDock } from './side-panel/side-panel-dock.tsx';
import { AppSidebar } from './sidebar/app-sidebar.tsx';
import { NarrowBar } from './sidebar/narrow-bar.tsx';
import { WorkspaceGuard } from './workspace-guard.tsx';

/** The frame around every screen. It has no top bar and no padding: each screen brings its own column. */
export function Shell() {
  return (
    <DesktopWealthHostProvider>
      <CommandPaletteProvider>
        <SidebarFrame>
          <WorkspaceGuard />
          <AppSidebar />
          <SidebarInset>
            <NarrowBar />
            <ManualAddDialogProvider>
              <div className="flex min-h-0 flex-1">
                <RoutedArea />
                <SidePanelDock />
              </div>
              <AddByHandDialog />
            </ManualAddDialogProvider>
          </SidebarInset>
        </SidebarFrame>
        <CommandPalette />
        <AgentsPaletteCommands />
      </CommandPaletteProvider>
      {clientConfig.agentsEnabled && <DropAnywhere />}
    </DesktopWealthHostProvider>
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
