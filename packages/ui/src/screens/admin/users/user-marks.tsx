import type { AdminUserRow } from '@orvelle/app-core/admin/admin-rows.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { userInitials } from '@orvelle/utils/helpers/initials.ts';
import { Badge } from '../../../components/ui/badge.tsx';
import { EntityAvatar } from '../entity-avatar.tsx';

export const MONEY_LOCALE = 'en-US';

export const roleOf = ({ role }: AdminUserRow) => role || 'user';

export function UserAvatar({ user, isLarge }: { user: AdminUserRow; isLarge?: boolean }) {
  return (
    <EntityAvatar
      image={user.image}
      name={user.name || user.email}
      initials={userInitials(user)}
      isLarge={isLarge}
    />
  );
}

export function RoleBadge({ user }: { user: AdminUserRow }) {
  return (
    <Badge variant={user.role === 'admin' ? 'secondary' : 'muted'} className="h-5 px-2">
      {roleOf(user)}
    </Badge>
  );
}

/** A ban that has run out still shows: it is lifted at the next sign-in. */
export function StatusBadge({ user: { banned } }: { user: AdminUserRow }) {
  const t = useTranslations('screens.admin.users.status');
  return (
    <Badge variant={banned ? 'destructive' : 'outline'} className="h-5 px-2">
      {t(banned ? 'banned' : 'active')}
    </Badge>
  );
}

export function Tick({ isOn }: { isOn: boolean | null }) {
  return <span className={isOn ? 'text-primary' : 'text-muted-foreground'}>{isOn ? '✓' : '✗'}</span>;
}
