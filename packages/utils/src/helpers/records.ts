/** Whether a value is an object that is not a list. Ask this of loose data before you read its properties. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  isObjectLike(value) && !Array.isArray(value);

/** Like `isRecord`, but lets lists pass. */
export const isObjectLike = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/** Whether a record has every one of these plain values. Null is the same as missing. */
export const hasFields = (record: object, fields: object) =>
  Object.entries(fields).every(([name, value]) => (Reflect.get(record, name) ?? null) === (value ?? null));

/** A value's fields, if it is a record. Anything else, such as a missing one, has none. */
export const fieldsOf = (value: unknown): Record<string, unknown> => (isRecord(value) ? value : {});

export const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : []);

export const textOf = (value: unknown) => (typeof value === 'string' ? value : null);

/** The texts in a list, without its other members. */
export const textsOf = (value: unknown) => listOf(value).filter((each) => typeof each === 'string');

/** Whether a value is a text that has more than blanks in it. */
export const hasText = (value: unknown): value is string => typeof value === 'string' && value.trim() !== '';

export const isStringArray = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((member) => typeof member === 'string');
