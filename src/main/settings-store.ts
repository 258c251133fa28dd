import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { readJsonFile, writeJsonFile } from '@orvelle/agent-core/json-file.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import { app } from 'electron';
import { log } from './log.ts';

/** A small JSON file in the data folder. A damaged one counts as empty. */
export function createSettingsStore<Key extends string>(name: string) {
  const path = () => join(app.getPath('userData'), `${name}.json`);
  function read() {
    const stored = readJsonFile(path());
    return isRecord(stored) ? stored : {};
  }

  return {
    /** What can't be read counts as not set. */
    get(key: Key): unknown {
      try {
        return read()[key];
      } catch (error) {
        log.warn(`desktop: could not read the ${name} store`, error);
        return undefined;
      }
    },
    /** All values in one write, which throws when the disk refuses it. */
    set: (values: Partial<Record<Key, unknown>>) => writeJsonFile(path(), { ...read(), ...values }),
    /** Removes the file, which a full disk still allows. */
    erase: () => rmSync(path(), { force: true }),
  };
}
