import type { Deps } from '../request-context.ts';

/** Writes the book of each of `seededWorkspaces`, once for a database, inside the seeding transaction. */
export function seedBooks(_deps: Deps, _options: { largeBookSize: number }) {}
