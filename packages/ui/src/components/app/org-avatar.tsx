import { getInitials } from '@orvelle/utils/helpers/initials.ts';
import { User } from 'lucide-react';
import { cx } from '../../lib/cx.ts';
import { Avatar, AvatarFallback, AvatarImage } from '../ui/avatar.tsx';

export interface OrgSummary {
  id: string;
  name: string;
  logo?: string | null;
}

/** Decoration beside the name. Without a workspace it shows a person. */
export function OrgAvatar({
  organization,
  isActive,
}: {
  organization?: OrgSummary | null;
  isActive: boolean;
}) {
  return (
    <Avatar aria-hidden size="sm" className="rounded-md after:hidden">
      {organization?.logo && (
        <AvatarImage src={organization.logo} alt={organization.name} className="object-contain" />
      )}
      <AvatarFallback
        className={cx(isActive ? 'bg-primary text-primary-foreground' : 'bg-foreground/10 text-foreground')}
      >
        {organization ? getInitials(organization.name) : <User />}
      </AvatarFallback>
    </Avatar>
  );
}
