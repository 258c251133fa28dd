import type { SignedInUser } from '@orvelle/app-core/auth/auth-context.ts';
import { userInitials } from '@orvelle/utils/helpers/initials.ts';
import { Avatar, AvatarFallback, AvatarImage } from '../ui/avatar.tsx';

export function UserBox({ user }: { user: Pick<SignedInUser, 'name' | 'email' | 'image'> }) {
  return (
    <>
      <Avatar aria-hidden className="after:hidden">
        {user.image && <AvatarImage src={user.image} alt="" />}
        <AvatarFallback className="bg-sidebar-accent text-sidebar-foreground">
          {userInitials(user)}
        </AvatarFallback>
      </Avatar>
      <span className="grid min-w-0 text-left rail:sr-only">
        <span className="truncate text-nav leading-4 font-medium text-foreground">
          {user.name || user.email}
        </span>{' '}
        <span className="truncate text-xs font-normal text-muted-foreground">{user.email}</span>
      </span>
    </>
  );
}
