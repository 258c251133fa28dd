/** A slug for a new workspace. */
export function randomSlug(): string {
  return `org-${crypto.randomUUID().replaceAll('-', '').slice(0, 12)}`;
}

/** "-" serves MCP server names, "_" a namespace of tool names. The service applies the same rule. */
export function slugifyName(value: string, separator: '-' | '_'): string {
  return (value.toLowerCase().match(/[a-z0-9]+/g) ?? []).join(separator);
}

/** 32-bit FNV-1a over UTF-16 units. It tells ids apart and protects nothing. */
function digest(text: string): string {
  let hash = 2166136261;
  for (let index = 0; index < text.length; index++) hash = Math.imul(hash ^ text.charCodeAt(index), 16777619);
  return (hash >>> 0).toString(16).padStart(8, '0');
}

/**
 * The slug of a user's own workspace. "One personal workspace per user" rests on slugs being unique,
 * so an id that loses characters here carries a digest of what it was.
 */
export function personalSlug(userId: string): string {
  if (/^[a-z0-9-]+$/.test(userId)) return `personal-${userId}`;
  return `personal-${userId.toLowerCase().replace(/[^a-z0-9-]/g, '')}-${digest(userId)}`;
}
