import { fieldsOf, isRecord } from '@orvelle/utils/helpers/records.ts';

/**
 * What an answer must hold to be readable, beside its route because types are gone once the code runs. The
 * compiler asks for every member that the type promises. One that may be null or missing is named with a
 * question mark, as in `'accounts?'`, or left out. `any` is for what its reader checks or merely shows, and
 * `object` also for a record with keys of its own, and for one of several shapes.
 *
 * An outline is also all that the service promises. A screen test can cut each answer to it: what has a question
 * mark, or is not named, is then missing.
 */
export type Outline<Answer> =
  | 'any'
  | ([Answer] extends [string]
      ? 'string'
      : [Answer] extends [number]
        ? 'number'
        : [Answer] extends [boolean]
          ? 'boolean'
          : [Answer] extends [readonly (infer Entry)[]]
            ? readonly [Outline<Entry>]
            : [Answer] extends [object]
              ? 'object' | Members<Answer>
              : never);

type Members<Answer> = {
  readonly [Name in keyof Answer as MayLack<Answer[Name]> extends true ? never : Name]: Outline<Answer[Name]>;
} & {
  readonly [Name in keyof Answer & string as MayLack<Answer[Name]> extends true
    ? `${Name}?`
    : never]?: Outline<NonNullable<Answer[Name]>>;
};

type MayLack<Value> = undefined extends Value ? true : null extends Value ? true : false;

/**
 * An outline for each route that is read, unless nothing is known of its answer. A write has one, such as
 * `'PATCH /wealth/settings'`, only where its answer takes the place of what was read, or may name an error.
 */
export type Outlines<Routes> = {
  readonly [Path in keyof Routes as Routes[Path] extends { get: { answer: infer Answer } }
    ? unknown extends Answer
      ? never
      : Path
    : never]: Routes[Path] extends { get: { answer: infer Answer } } ? Outline<Answer> : never;
} & {
  readonly [Path in keyof Routes & string as `PATCH ${Path}`]?: Routes[Path] extends {
    patch: { answer: infer Answer };
  }
    ? Outline<Answer>
    : never;
} & {
  readonly [Path in keyof Routes & string as `POST ${Path}`]?: Routes[Path] extends {
    post: { answer: infer Answer };
  }
    ? Outline<Answer>
    : never;
};

export function fits(value: unknown, outline: unknown): boolean {
  if (outline === 'any') return true;
  if (outline === 'object') return isRecord(value);
  if (typeof outline === 'string') return typeof value === outline;
  if (Array.isArray(outline)) return Array.isArray(value) && value.every((entry) => fits(entry, outline[0]));
  if (!isRecord(value) || !isRecord(outline)) return false;
  return Object.entries(outline).every(([name, member]) => {
    if (!name.endsWith('?')) return fits(value[name], member);
    const optional = value[name.slice(0, -1)];
    return optional == null || fits(optional, member);
  });
}

/**
 * Whether the body of a success comes from the service itself. A gateway may answer in its place with an error
 * of its own, which would pass for good figures, or for a write that was made. The service's own answers hold
 * an `error` only where their outline has one, such as the result of a test.
 */
export function isOwnAnswer(body: unknown, outline: unknown = 'any'): boolean {
  const mayNameError = 'error?' in fieldsOf(outline);
  return (!fieldsOf(body).error || mayNameError) && fits(body, outline);
}

/** As `isOwnAnswer`, for a write. Its answer may be empty or one word such as "OK". A gateway writes a page or a sentence. */
export async function isWriteAnswer(response: Response, outline?: unknown): Promise<boolean> {
  const text = await response.clone().text();
  try {
    return isOwnAnswer(JSON.parse(text || 'null'), outline);
  } catch {
    return outline === undefined && /^\w+$/.test(text.trim());
  }
}
