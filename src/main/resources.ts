import { join } from 'node:path';

/** Counted from the host's built script, which lies in `dist/main` in a package as well. */
export const resourcePath = (file: string) => join(import.meta.dirname, '../../resources', file);
