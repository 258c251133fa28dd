import { Avatar, AvatarFallback, AvatarImage } from '../../components/ui/avatar.tsx';

interface EntityAvatarProps {
  image: string | null;
  name: string;
  initials: string;
  isLarge?: boolean;
}

export function EntityAvatar({ image, name, initials, isLarge }: EntityAvatarProps) {
  return (
    <Avatar size={isLarge ? 'lg' : 'sm'} className={isLarge ? 'size-12' : 'font-normal'}>
      {image && <AvatarImage src={image} alt={name} />}
      <AvatarFallback className={isLarge ? 'bg-accent text-accent-foreground' : undefined}>
        {initials}
      </AvatarFallback>
    </Avatar>
  );
}
