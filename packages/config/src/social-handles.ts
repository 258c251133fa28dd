import { routes } from './routes.ts';

/** A public profile lives at the root, without a locale prefix. */
export const profilePath = (handle: string) => `${routes.publicProfile}${handle}`;
