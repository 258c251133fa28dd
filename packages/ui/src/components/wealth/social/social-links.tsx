import { config } from '@orvelle/config/app-config.ts';
import type { ComponentProps } from 'react';
import { cx } from '../../../lib/cx.ts';
import { type ButtonProps, buttonVariants } from '../../ui/button.tsx';
import { Link, useOpenExternal } from '../navigation.tsx';

export const UNDERLINED =
  'focus-ring rounded-xs underline decoration-input underline-offset-4 hover:decoration-current';

export const outlined = (size?: ButtonProps['size']) =>
  cx(buttonVariants({ variant: 'outline', size }), 'squircle');

/** Leads to a page outside the application. */
export function WebLink({ href, ...props }: ComponentProps<'a'> & { href: string }) {
  const openExternal = useOpenExternal();
  return (
    <a
      {...props}
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      onClick={(event) => {
        if (!openExternal) return;
        event.preventDefault();
        openExternal(href);
      }}
    />
  );
}

export function EditProfileLink({ className, ...props }: ComponentProps<'a'>) {
  return <Link {...props} href={config.routes.socialProfile} className={cx(outlined(), className)} />;
}
