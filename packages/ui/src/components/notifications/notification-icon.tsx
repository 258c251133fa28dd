import {
  Bell,
  KeyRound,
  LogOut,
  type LucideIcon,
  type LucideProps,
  Megaphone,
  UserCog,
  UserMinus,
  UserPlus,
  Wallet,
} from 'lucide-react';

const ICON_BY_TYPE = new Map<string, LucideIcon>([
  ['credits_added', Wallet],
  ['team_member_joined', UserPlus],
  ['team_member_left', UserMinus],
  ['team_role_changed', UserCog],
  ['password_changed', KeyRound],
  ['session_revoked', LogOut],
  ['system_announcement', Megaphone],
]);

export function NotificationIcon({ type, ...props }: LucideProps & { type: string }) {
  const Icon = ICON_BY_TYPE.get(type) ?? Bell;
  return <Icon {...props} />;
}
