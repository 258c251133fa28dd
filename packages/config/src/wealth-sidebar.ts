import { spendingInBuild } from './bank-access.ts';
import type { NavFeatureFlag } from './nav-destination.ts';
import type { NavItem } from './nav-item.ts';
import { routes } from './routes.ts';
import { wealthConfig } from './wealth.ts';

type WealthPage = 'dashboard' | 'investments' | 'spending' | 'holdings' | 'owners' | 'social' | 'chat';

export interface WealthNavBindings<Icon> {
  icons: Readonly<Record<WealthPage, Icon>>;
  chatRequires: readonly NavFeatureFlag[];
}

export function wealthNavMain<Icon>({ icons, chatRequires }: WealthNavBindings<Icon>): NavItem<Icon>[] {
  const page = (name: WealthPage) => ({ title: `wealth.nav.${name}`, url: routes[name], icon: icons[name] });
  const section = (name: WealthPage) => ({ ...page(name), activeMatch: routes[name] });
  return [
    { ...page('dashboard'), match: 'exact' },
    section('investments'),
    ...(spendingInBuild() ? [section('spending')] : []),
    section('holdings'),
    ...(wealthConfig.owners ? [section('owners')] : []),
    section('social'),
    { ...section('chat'), requires: chatRequires },
  ];
}

const withEntry =
  (url: string) =>
  <Icon>(items: readonly NavItem<Icon>[], visible: boolean) =>
    items.filter((item) => visible || item.url !== url);

export const withSpendingNav = withEntry(routes.spending);
export const withChatNav = withEntry(routes.chat);
