export interface NavMatchEntry {
  url?: string;
  /** Replaces `url` for matching. */
  activeMatch?: string | readonly string[];
  match?: 'exact' | 'startsWith';
  /** Forces the answer. */
  active?: boolean;
  /** A link that leaves the application. */
  external?: boolean;
}

const NO_MATCH = -1;

const toPrefixes = (paths: string | readonly string[]) => (typeof paths === 'string' ? [paths] : paths);

/** Only whole segments count: "/admin-tools" does not lie under "/admin". */
export const isUnderPrefix = (prefix: string, pathname: string) =>
  pathname === prefix || pathname.startsWith(prefix.endsWith('/') ? prefix : `${prefix}/`);

const longestPrefixMatch = (prefixes: readonly string[], pathname: string) =>
  Math.max(
    NO_MATCH,
    ...prefixes.filter((prefix) => isUnderPrefix(prefix, pathname)).map(({ length }) => length),
  );

/** How well an entry fits a path without locale prefix. Higher wins; -1 is no match. */
export function scoreNavMatch(item: NavMatchEntry, pathname: string): number {
  if (item.external) return NO_MATCH;
  if (item.active !== undefined) return item.active ? Number.POSITIVE_INFINITY : NO_MATCH;
  const prefixes = toPrefixes(item.activeMatch ?? item.url ?? []);
  if (item.match === 'exact') return prefixes.includes(pathname) ? pathname.length : NO_MATCH;
  return longestPrefixMatch(prefixes, pathname);
}

/** The entry that a path lights up: the most specific one, and of equals the first. */
export function bestNavMatch<Item extends NavMatchEntry>(
  items: readonly Item[],
  pathname: string,
): Item | undefined {
  const scores = items.map((item) => scoreNavMatch(item, pathname));
  const best = Math.max(NO_MATCH, ...scores);
  return best > NO_MATCH ? items[scores.indexOf(best)] : undefined;
}
