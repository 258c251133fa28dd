// A shortened account of a conversation, for a model that goes on with it and has not seen its messages.

export const CONTINUATION_HEADER = 'The conversation so far (you are continuing it):';
export const CONTINUATION_OMITTED = '(Earlier messages were left out.)';
const CONTINUATION_MAX_CHARS = 24_000;
/**
 * What the summary of a compacted conversation begins with. It is known by this text and not by its message's
 * id, since the text outlives every store and conversion.
 */
export const SUMMARY_PREFIX = '[Earlier conversation summary]';

const MAX_RESULT_CHARS = 200;

/**
 * The result given for a stored call that never ended, since it was waiting for approval. Its arguments would
 * stand there otherwise, and read like a change that was made.
 */
const NOT_RUN = 'not run';

/**
 * Said of an answer that was stopped or broke off. A model would otherwise take a deposit that was being
 * saved for one that was never made, and record it again.
 */
export const CUT_OFF_CAUTION =
  'A change that was begun then may have been made, so look that up before you make it again.';

export interface ContinuationTurn {
  role: 'user' | 'assistant';
  text: string;
  /** On an answer that is not whole, or on a message that got none. */
  isCutOff?: true;
  /** The names of the attached files. */
  attachments?: string[];
  tools?: { name: string; result?: string }[];
}

export const oneLine = (text: string) => text.replace(/\s+/g, ' ').trim();

export const clip = (text: string, max: number) => (text.length <= max ? text : `${text.slice(0, max - 1)}…`);

/** What a model reads of a call in a conversation that it has not seen. */
export function toolLine({ name, result = '' }: { name: string; result?: string }): string {
  const outcome = clip(oneLine(result), MAX_RESULT_CHARS);
  return `[Tool ${oneLine(name)}${outcome && `: ${outcome}`}]`;
}

/** A message as text; null for one without any content. */
function renderTurn({ role, text, isCutOff, attachments = [], tools = [] }: ContinuationTurn): string | null {
  const lines = [
    text.trim(),
    ...attachments.map((name) => `[Attached: ${oneLine(name)}]`),
    ...tools.map(toolLine),
    isCutOff && `[The answer broke off here. ${CUT_OFF_CAUTION}]`,
  ].filter(Boolean);
  return lines.length > 0 ? `${role === 'user' ? 'User' : 'Assistant'}: ${lines.join('\n')}` : null;
}

/**
 * The account of a conversation: its newest messages, as many as fit into `maxChars`. If the newest one alone
 * is too long, its end is kept. A summary at the beginning stays too, since it stands for all that came
 * before, unless it would take most of the room.
 */
export function composeContinuationHistory({
  history,
  maxChars = CONTINUATION_MAX_CHARS,
}: {
  history: readonly ContinuationTurn[];
  maxChars?: number;
}): string {
  const blocks = history.flatMap((turn) => renderTurn(turn) ?? []);
  if (blocks.length === 0) return '';
  const [first = ''] = blocks;
  const isSummary = first.startsWith(`Assistant: ${SUMMARY_PREFIX}`) && first.length <= maxChars / 2;
  const summary = isSummary ? blocks.splice(0, 1) : [];
  const kept: string[] = [];
  let room = maxChars - summary.join().length;
  for (const block of blocks.toReversed()) {
    if (block.length > room) {
      if (kept.length === 0) kept.push(`…${block.slice(block.length - room + 1)}`);
      kept.unshift(CONTINUATION_OMITTED);
      break;
    }
    kept.unshift(block);
    room -= block.length;
  }
  return [CONTINUATION_HEADER, ...summary, ...kept].join('\n\n');
}

const recordsOf = (list: unknown): Record<string, unknown>[] =>
  Array.isArray(list) ? list.filter((entry) => typeof entry === 'object' && entry !== null) : [];

const nameOr = (name: unknown, fallback: string) => (typeof name === 'string' && name) || fallback;

function turnOf(role: ContinuationTurn['role'], parts: unknown): ContinuationTurn {
  const texts: string[] = [];
  const attachments: string[] = [];
  const tools: NonNullable<ContinuationTurn['tools']> = [];
  for (const { kind, text, name, status, detail, alt } of recordsOf(parts)) {
    if (kind === 'text' && typeof text === 'string') texts.push(text);
    else if (kind === 'image') attachments.push(nameOr(alt, 'image'));
    else if (kind === 'pdf') attachments.push(nameOr(name, 'PDF'));
    else if (kind === 'tool' && typeof name === 'string') {
      const result = status === 'running' ? NOT_RUN : detail;
      tools.push(typeof result === 'string' ? { name, result } : { name });
    }
  }
  return {
    role,
    text: texts.join('\n'),
    ...(attachments.length > 0 && { attachments }),
    ...(tools.length > 0 && { tools }),
  };
}

/** Reads the messages of a stored conversation. Nothing has checked them before. */
export const continuationHistoryFrom = (messages: readonly unknown[]): ContinuationTurn[] =>
  recordsOf(messages).flatMap(({ role, parts, unfinished, interrupted }, index, all) => {
    if (role !== 'user' && role !== 'assistant') return [];
    const isCutOff =
      role === 'user' ? all[index + 1]?.role !== 'assistant' : Boolean(unfinished || interrupted);
    return { ...turnOf(role, parts), ...(isCutOff && { isCutOff }) };
  });
