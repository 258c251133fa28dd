// Where things are in the runtime's data folder.
import { createHash } from 'node:crypto';
import { join } from 'node:path';

/** The folder with the runtime's token, its process id and its socket. */
export const IDENTITY_DIR = 'runtime';
export const APP_CONFIG_NAME = 'app-config.json';

/** The folders in which agents work: one for each work key, and in it one for each product. */
export const workRoot = (dataRoot: string) => join(dataRoot, 'work');

/** What open terminals need for themselves. */
export const terminalsRoot = (dataRoot: string) => join(dataRoot, 'terminals');

/** In it a folder for each namespace, which is a person's id and their project's, if there is one. */
export const chatsRoot = (dataRoot: string) => join(dataRoot, 'chats');

/** Names that come from the page never stand in a path, only their hash does. */
export const pathNameOf = (text: string) => createHash('sha256').update(text).digest('hex').slice(0, 32);

export const secretsRoot = (dataRoot: string) => join(dataRoot, 'secrets');
