/** For a view whose host has no way of its own to open a link. */
export const openInNewWindow = (href: string) => void window.open(href, '_blank', 'noopener,noreferrer');
