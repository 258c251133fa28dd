/** An object that is not a list: what a reader of loose data asks before it reads a property. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  isObjectLike(value) && !Array.isArray(value);

/** Like `isRecord`, but lets lists pass. */
export const isObjectLike = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null;

/** Whether a record has every one of these plain values. */
export const holds = (record: object, fields: object) =>
  Object.entries(fields).every(([name, value]) => Reflect.get(record, name) === value);
