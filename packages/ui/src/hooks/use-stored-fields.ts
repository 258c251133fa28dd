import { useState } from 'react';

/**
 * The fields of a page's form. One that was not touched follows what is stored, also when that changes elsewhere, and
 * `changes` holds only the others: to save an untouched field would undo the change from elsewhere.
 */
export function useStoredFields<Fields extends object>(stored: Fields) {
  const [touched, setTouched] = useState<Partial<Fields>>({});

  // What has been stored meanwhile is no edit any more.
  const edits = entriesOf(touched).filter(([name, value]) => value !== stored[name]);
  if (edits.length < entriesOf(touched).length) setTouched(fieldsFrom(edits));

  const changes = edits
    .map(([name, value]) => [name, trimmed(value)] as const)
    .filter(([name, value]) => value !== trimmed(stored[name]));

  return {
    values: { ...stored, ...touched },
    changes: fieldsFrom<Fields>(changes),
    edit: (change: Partial<Fields>) => setTouched((current) => ({ ...current, ...change })),
  };
}

const entriesOf = <Fields extends object>(fields: Fields) =>
  Object.entries(fields) as [keyof Fields, unknown][];

const fieldsFrom = <Fields extends object>(entries: (readonly [keyof Fields, unknown])[]) =>
  Object.fromEntries(entries) as Partial<Fields>;

const trimmed = (value: unknown) => (typeof value === 'string' ? value.trim() : value);
