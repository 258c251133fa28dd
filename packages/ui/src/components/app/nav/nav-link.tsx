import type { NavEntry, NavSeams, RenderLink } from './nav-seams.ts';

/** An entry's icon and title. */
export function NavLabel({ item, resolveTitle }: { item: NavEntry } & Pick<NavSeams, 'resolveTitle'>) {
  return (
    <>
      {item.icon && <item.icon aria-hidden />}
      <span>{resolveTitle(item.title)}</span>
    </>
  );
}

const renderExternalLink: RenderLink = (link) => <a {...link} target="_blank" rel="noopener noreferrer" />;

/** The props that make a button or a menu row the link of an entry. */
export function linkProps(item: NavEntry, href: string, { renderLink, isActive }: NavSeams) {
  return {
    render: (item.external ? renderExternalLink : renderLink)({ href }),
    'aria-current': isActive(item) ? ('page' as const) : undefined,
  };
}
