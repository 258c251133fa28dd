import type { SidebarConfig } from '@orvelle/config/nav-item.ts';
import { wealthNavMain } from '@orvelle/config/wealth-sidebar.ts';
import {
  ChartLine,
  Handshake,
  House,
  Layers,
  type LucideIcon,
  MessageCircle,
  Settings,
  Shield,
  Users,
  WalletCards,
} from 'lucide-react';

export const sidebarConfig: SidebarConfig<LucideIcon> = {
  navMain: wealthNavMain({
    icons: {
      dashboard: House,
      investments: ChartLine,
      spending: WalletCards,
      holdings: Layers,
      owners: Handshake,
      social: Users,
      chat: MessageCircle,
    },
    chatRequires: ['agents'],
  }),
  categories: [
    {
      title: 'app.category_admin',
      heading: false,
      roles: ['admin'],
      items: [{ title: 'app.nav_admin', url: '/admin', icon: Shield, roles: ['admin'] }],
    },
  ],
  navSecondary: [{ title: 'app.nav_settings', url: '/settings', icon: Settings, match: 'startsWith' }],
};
