import { SidebarMenuButton } from '@orvelle/ui/components/ui/sidebar-menu.tsx';
import { SunMoon } from 'lucide-react';

const { classList } = document.documentElement;

export function startInSystemTheme() {
  classList.toggle('dark', matchMedia('(prefers-color-scheme: dark)').matches);
}

export function ThemeSwitch() {
  return (
    <SidebarMenuButton tooltip="Toggle theme" onClick={() => classList.toggle('dark')}>
      <SunMoon />
      <span>Toggle theme</span>
    </SidebarMenuButton>
  );
}
