/** By code point: half of an emoji is a broken glyph. */
function initialOf([first = '']: string): string {
  return first.toUpperCase();
}

export function getInitials(
  firstNameOrFull?: string | null,
  lastName?: string | null,
  fallback = 'U',
): string {
  if (!firstNameOrFull) return fallback;
  const [first = '', ...others] = lastName
    ? [firstNameOrFull, lastName]
    : firstNameOrFull.trim().split(/\s+/);
  return initialOf(first) + initialOf(others.at(-1) ?? '') || fallback;
}

export function userInitials(user: { name?: string | null; email?: string | null }): string {
  return getInitials(user.name?.trim() || user.email);
}

/** For a name that need not be a person's: of its first two words, where `getInitials` takes the first and the last. */
export function initials(label: string): string {
  return label.trim().split(/\s+/, 2).map(initialOf).join('');
}
