// What lies where under the runtime's data root.
import { join } from 'node:path';

/** Token, pid record and socket. */
export const IDENTITY_DIR = 'runtime';
export const APP_CONFIG_NAME = 'app-config.json';

/** Holds a folder for each work key, and in that one for each product. */
export const workRoot = (dataRoot: string) => join(dataRoot, 'work');

export const secretsRoot = (dataRoot: string) => join(dataRoot, 'secrets');
