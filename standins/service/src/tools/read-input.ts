import { APPROVAL_CODE_ARGUMENT } from '@orvelle/ai/approval-answers.ts';
import { isRecord } from '@orvelle/utils/helpers/records.ts';
import type { z } from 'zod';
import type { Input, ProductTool } from './tool.ts';

const MAX_PROBLEMS = 3;
const MAX_SENTENCE_LENGTH = 500;
const MAX_DEPTH = 5;

/** Arguments that the schema lets through, but that do not go together. */
export class InvalidInput extends Error {}

/** Models fill the options they do not use with null or with nothing at all. */
function withoutBlanks(value: unknown, depth = 0): unknown {
  if (depth > MAX_DEPTH) return value;
  if (Array.isArray(value)) return value.map((item) => withoutBlanks(item, depth + 1));
  if (!isRecord(value)) return value;
  return Object.fromEntries(
    Object.entries(value)
      .filter(([, inner]) => inner !== null && !(typeof inner === 'string' && inner.trim() === ''))
      .map(([key, inner]) => [key, withoutBlanks(inner, depth + 1)]),
  );
}

function inWords({ path, message }: z.core.$ZodIssue) {
  const problem = message.replace(/^Invalid input: /, '').replace(/\.$/, '');
  return path.length > 0 ? `${path.join('.')}: ${problem}` : problem;
}

export function readInput({ schema }: ProductTool, args: unknown): Input {
  const given = withoutBlanks(args ?? {});
  if (!isRecord(given)) throw new InvalidInput('the arguments must be one JSON object.');
  const { [APPROVAL_CODE_ARGUMENT]: _, ...input } = given;
  const parsed = schema.safeParse(input, {
    error: (issue) => (issue.input === undefined ? 'is required' : undefined),
  });
  if (parsed.success) return parsed.data;
  const problems = parsed.error.issues.slice(0, MAX_PROBLEMS).map(inWords).join('; ');
  throw new InvalidInput(`${problems.slice(0, MAX_SENTENCE_LENGTH)}.`);
}
