/** An object that is not a list: what a reader of loose data asks before it reads a property. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  isObjectLike(value) && !Array.isArray(value);

/** Like `isRecord`, but lets lists pass. */
export const isObjectLike = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/** Whether a record has every one of these plain values. */
export const holds = (record: object, fields: object) =>
  Object.entries(fields).every(([name, value]) => Reflect.get(record, name) === value);

/** For a record that may be missing: anything else has no fields. */
export const fieldsOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const textOf = (value: unknown) => (typeof value === 'string' ? value : null);

/** The texts of a list, without its other members. */
export const textsOf = (value: unknown) => listOf(value).filter((each) => typeof each === 'string');

/** A text that is more than blanks. */
export const hasText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

export const isStringArray = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((member) => typeof member === 'string');
