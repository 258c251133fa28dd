import type { AdminUserRow } from '@orvelle/app-core/admin/admin-rows.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { DropdownMenuItem, DropdownMenuSeparator } from '../../../components/ui/dropdown-menu.tsx';
import { RowMenu } from '../row-menu.tsx';
import type { AdminUserActions } from './use-admin-user-actions.ts';
import { actsOn, type UserAct } from './user-acts.ts';

export function UsersTableRowActions({ user, actions }: { user: AdminUserRow; actions: AdminUserActions }) {
  const t = useTranslations('screens.admin.users.actions');
  const { mild, grave } = actsOn(user, actions);
  const item = ({ name, icon: Icon, run, disabled }: UserAct) => (
    <DropdownMenuItem
      key={name}
      variant={name === 'delete' ? 'destructive' : 'default'}
      disabled={disabled}
      onClick={() => run(user)}
    >
      <Icon />
      {t(name)}
    </DropdownMenuItem>
  );

  return (
    <RowMenu label={t('title')} isHeaded>
      {mild.map(item)}
      <DropdownMenuSeparator />
      {grave.map(item)}
    </RowMenu>
  );
}
