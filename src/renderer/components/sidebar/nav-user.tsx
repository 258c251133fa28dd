import type { SignedInUser } from '@orvelle/app-core/auth/auth-context.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useModalControls } from '@orvelle/app-core/modals/modal-context.ts';
import { routes } from '@orvelle/config/routes.ts';
import { SendFeedbackMenuItem } from '@orvelle/ui/components/app/send-feedback-menu-item.tsx';
import { SidebarCaret } from '@orvelle/ui/components/app/sidebar-caret.tsx';
import { SidebarMenuContent } from '@orvelle/ui/components/app/sidebar-menu-content.tsx';
import { UserBox } from '@orvelle/ui/components/app/user-box.tsx';
import {
  DropdownMenu,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@orvelle/ui/components/ui/dropdown-menu.tsx';
import { SidebarMenuButton } from '@orvelle/ui/components/ui/sidebar-menu.tsx';
import { useSidebar } from '@orvelle/ui/components/ui/sidebar-provider.tsx';
import { CircleUser, CreditCard, LogOut, Settings } from 'lucide-react';
import { useSignOut } from '../../hooks/use-sign-out.ts';
import { openBilling } from '../../lib/billing.ts';
import { NavLink } from '../nav-link.tsx';

export function NavUser({ user }: { user: SignedInUser }) {
  const t = useTranslations();
  const { setOpenMobile } = useSidebar();
  const modals = useModalControls();
  const signOut = useSignOut();

  function openFeedback() {
    setOpenMobile(false);
    modals.open('send-feedback');
  }

  return (
    <DropdownMenu>
      <SidebarMenuButton size="lg" render={<DropdownMenuTrigger />} tooltip={user.name || user.email}>
        <UserBox user={user} />
        <SidebarCaret />
      </SidebarMenuButton>
      <SidebarMenuContent align="end" className="w-60">
        <div role="none" className="flex items-center gap-2.5 px-2 py-2">
          <UserBox user={user} />
        </div>
        <DropdownMenuSeparator />
        <DropdownMenuGroup>
          <DropdownMenuItem render={<NavLink href={routes.settings} />}>
            <CircleUser />
            {t('app.nav_account')}
          </DropdownMenuItem>
          <DropdownMenuItem onClick={openBilling}>
            <CreditCard />
            {t('account.billing')}
          </DropdownMenuItem>
          <DropdownMenuItem render={<NavLink href="/settings" />}>
            <Settings />
            {t('app.nav_settings')}
          </DropdownMenuItem>
          <SendFeedbackMenuItem label={t('screens.feedback.menu_item')} onSelect={openFeedback} />
        </DropdownMenuGroup>
        <DropdownMenuSeparator />
        <DropdownMenuItem onClick={() => signOut()}>
          <LogOut />
          {t('auth.sign_out')}
        </DropdownMenuItem>
      </SidebarMenuContent>
    </DropdownMenu>
  );
}
