// Model servers differ in what they take of a conversation's past. These are the two forms in which it is
// told to them.
import { createHash } from 'node:crypto';
import type { LanguageModelV4Prompt } from '@ai-sdk/provider';
import { isSummaryText } from '@orvelle/ai/compaction.ts';
import type { AiProvider } from '@orvelle/config/ai-providers.ts';
import { type ContinuationTurn, composeContinuationHistory } from '@orvelle/runner-protocol/continuation.ts';

type Message = LanguageModelV4Prompt[number];
type User = Extract<Message, { role: 'user' }>;
type Assistant = Extract<Message, { role: 'assistant' }>;
type Tool = Extract<Message, { role: 'tool' }>;
type Call = Extract<Assistant['content'][number], { type: 'tool-call' }>;
type Result = Extract<Tool['content'][number], { type: 'tool-result' }>;

/** Stands where a turn ended with a call. Some servers take no question right after a result. */
const NO_ANSWER = '(I ended here without an answer.)';
/**
 * Stands where a question got nothing at all, mostly because the server failed. People then send it again,
 * and without these words a model makes the change once for each time that it was asked.
 */
const NOTHING_DONE = '(I gave no answer here, and changed nothing.)';
/** Keeps apart what is known and what is asked. */
const END_OF_SUMMARY = { type: 'text', text: 'The user then said:' } as const;

const textOf = ({ content }: User | Assistant) =>
  content.flatMap((part) => (part.type === 'text' ? part.text : [])).join('\n');

const isSummary = (message: Message): message is Assistant =>
  message.role === 'assistant' && isSummaryText(textOf(message));

const isCall = (part: { type: string }): part is Call => part.type === 'tool-call';
const isResult = (part: { type: string }): part is Result => part.type === 'tool-result';

/**
 * The results of the calls in the message at that place, which stand right after it. Further ones may have
 * the same ids, since some servers count theirs from the start again in each step.
 */
function resultsAfter(messages: Message[], place: number): Result[] {
  const rest = messages.slice(place + 1);
  const end = rest.findIndex(({ role }) => role !== 'tool');
  return rest
    .slice(0, end < 0 ? undefined : end)
    .flatMap((message) => (message.role === 'tool' ? message.content.filter(isResult) : []));
}

function resultText({ output }: Result) {
  if (!('value' in output)) return output.reason ?? 'denied';
  return typeof output.value === 'string' ? output.value : JSON.stringify(output.value);
}

/** The place of the question that is being answered. All that follows it are the steps of its answer. */
const questionIn = (prompt: LanguageModelV4Prompt) => prompt.findLastIndex(({ role }) => role === 'user');

/** The message with only those files that the model takes. Of the others it is told the names. */
function withFiles(message: User, takesFile: (mediaType: string) => boolean): User {
  const content = message.content.map((part) =>
    part.type === 'file' && !takesFile(part.mediaType)
      ? ({ type: 'text', text: `[Attached: ${part.filename ?? part.mediaType}]` } as const)
      : part,
  );
  return { ...message, content };
}

/**
 * An earlier answer, with each call in a step of its own, and what was said in its place between them. What
 * its model has added for itself (ids, signatures, reasoning) is left out, since another would refuse it.
 */
function plainSteps(message: Assistant, results: Result[], keepsReasoning: boolean): Message[] {
  const steps: Message[] = [];
  let said: Assistant['content'] = [];
  for (const part of message.content) {
    if (part.type === 'text' && part.text.trim()) said.push({ type: 'text', text: part.text });
    if (part.type === 'reasoning' && keepsReasoning) said.push({ type: 'reasoning', text: part.text });
    const result = isCall(part) && results.find((each) => each.toolCallId === part.toolCallId);
    if (!result) continue;
    const { toolCallId, toolName, input } = part;
    steps.push(
      { role: 'assistant', content: [...said, { type: 'tool-call', toolCallId, toolName, input }] },
      { role: 'tool', content: [{ type: 'tool-result', toolCallId, toolName, output: result.output }] },
    );
    said = [];
  }
  // An answer that broke off while its model was thinking has no text, and an empty or blank one is refused.
  const hasText = said.some(({ type }) => type === 'text');
  return hasText ? [...steps, { role: 'assistant', content: said }] : steps;
}

/**
 * Joins the texts that stand side by side in a question. DeepSeek takes a question without files only as one
 * text: https://github.com/QwenLM/qwen-code/pull/2320
 */
export const withJoinedTexts = (prompt: LanguageModelV4Prompt): LanguageModelV4Prompt =>
  prompt.map((message) => {
    if (message.role !== 'user') return message;
    const content: User['content'] = [];
    for (const part of message.content) {
      const last = content.at(-1);
      if (part.type === 'text' && last?.type === 'text')
        content[content.length - 1] = { ...last, text: `${last.text}\n\n${part.text}` };
      else content.push(part);
    }
    return { ...message, content };
  });

const answerOf = (text: string): Assistant => ({ role: 'assistant', content: [{ type: 'text', text }] });

/** Whether this is a summary that no question has been joined with yet. */
const isBareSummary = (message: User) => message.content.length === 1 && isSummaryText(textOf(message));

/**
 * Adds a message so that turns alternate. A summary is joined with the question after it, and so are parts of
 * one answer.
 */
function append(messages: Message[], next: Message): Message[] {
  const last = messages.at(-1);
  if (last?.role === 'user' && next.role === 'user')
    return isBareSummary(last)
      ? [...messages.slice(0, -1), { ...next, content: [...last.content, END_OF_SUMMARY, ...next.content] }]
      : [...messages, answerOf(NOTHING_DONE), next];
  if (last?.role === 'assistant' && next.role === 'assistant' && !last.content.some(isCall))
    return [...messages.slice(0, -1), { ...next, content: [...last.content, ...next.content] }];
  if (last?.role === 'tool' && next.role === 'user') return [...messages, answerOf(NO_ANSWER), next];
  return [...messages, next];
}

/**
 * Gives each earlier call an id of nine letters and digits, which suits every server. Some servers count
 * their ids from the start again in each turn, so the place of a call is part of it.
 */
function withShortIds(messages: Message[]): Message[] {
  let id = '';
  return messages.map((message, place) => {
    if (message.role !== 'assistant' && message.role !== 'tool') return message;
    const content = message.content.map((part) => {
      if (isCall(part))
        id = createHash('sha256').update(`${place} ${part.toolCallId}`).digest('hex').slice(0, 9);
      return isCall(part) || isResult(part) ? { ...part, toolCallId: id } : part;
    });
    return { ...message, content } as Message;
  });
}

/**
 * Tells Google that the call has no signature of its:
 * https://ai.google.dev/gemini-api/docs/thought-signatures
 */
const UNSIGNED = { google: { thoughtSignature: 'skip_thought_signature_validator' } };

/**
 * These want the thoughts of a conversation with tools back, and take a blank for those of another model.
 * DeepSeek wants them with every answer: https://github.com/MoonshotAI/kimi-cli/issues/2141
 */
const wantsReasoning = (provider: AiProvider) => provider === 'deepseek' || provider === 'kimi';

function withWantedExtras(message: Message, provider: AiProvider): Message {
  if (message.role !== 'assistant') return message;
  const { content } = message;
  if (wantsReasoning(provider) && !content.some((part) => part.type === 'reasoning' && part.text))
    return { ...message, content: [{ type: 'reasoning', text: ' ' }, ...content] };
  const first = content.findIndex(isCall);
  const call = content[first];
  if (provider !== 'google' || !call || call.providerOptions?.google) return message;
  return { ...message, content: content.with(first, { ...call, providerOptions: UNSIGNED }) };
}

/**
 * The question without the files that the model can't read, once its answer has begun. Somebody who picks
 * another model while a card is open gets the rest of the answer from it, and the steps so far tell what was
 * in the files. A question that nobody has worked on keeps them, so that the server refuses it: a model must
 * not guess at what it can't see.
 */
export function withFilesRead(
  prompt: LanguageModelV4Prompt,
  refusesFile: (mediaType: string) => boolean,
): LanguageModelV4Prompt {
  const place = questionIn(prompt);
  const question = prompt[place];
  if (question?.role !== 'user' || place === prompt.length - 1) return prompt;
  return prompt.with(
    place,
    withFiles(question, (type) => !refusesFile(type)),
  );
}

/**
 * The conversation in an order that any server takes. It begins with the user, turns alternate, and each
 * earlier call stands alone with its result. The steps of the running answer stay as their model made them.
 */
export function inCommonOrder(
  prompt: LanguageModelV4Prompt,
  provider: AiProvider,
  takesFile: (mediaType: string) => boolean,
): LanguageModelV4Prompt {
  const place = questionIn(prompt);
  const earlier = prompt.slice(0, Math.max(place, 0)).flatMap((message, index, all): Message[] => {
    if (message.role === 'user') return [withFiles(message, takesFile)];
    if (message.role !== 'assistant') return [];
    // A summary stands before all questions, so it is told as the user's.
    if (isSummary(message)) return [{ role: 'user', content: [{ type: 'text', text: textOf(message) }] }];
    return plainSteps(message, resultsAfter(all, index), wantsReasoning(provider));
  });
  const begin = earlier.findIndex(({ role }) => role === 'user');
  const past = withShortIds((begin < 0 ? [] : earlier.slice(begin)).reduce(append, []));
  const system = prompt.filter(({ role }) => role === 'system');
  const running = place < 0 ? prompt.filter(({ role }) => role !== 'system') : prompt.slice(place + 1);
  const question = prompt[place] ?? { role: 'user', content: [{ type: 'text', text: 'Go on.' }] };
  return [...system, ...append(past, question), ...running].map((message) =>
    withWantedExtras(message, provider),
  );
}

function turnsOf(messages: Message[]): ContinuationTurn[] {
  return messages.flatMap((message, index): ContinuationTurn[] => {
    if (message.role === 'system' || message.role === 'tool') return [];
    const { role, content } = message;
    const calls = (content as { type: string }[]).filter(isCall);
    const results = resultsAfter(messages, index);
    return [
      {
        role,
        text: textOf(message),
        attachments: content.flatMap((part) =>
          part.type === 'file' ? (part.filename ?? part.mediaType) : [],
        ),
        tools: calls.map(({ toolCallId, toolName }) => {
          const result = results.find((each) => each.toolCallId === toolCallId);
          return { name: toolName, ...(result && { result: resultText(result) }) };
        }),
      },
    ];
  });
}

/** What the model has done for the question so far, with whole results: it goes on from them. */
function stepsAsText(steps: Message[]) {
  const lines = steps.flatMap((message, index) => {
    if (message.role !== 'assistant') return [];
    const results = resultsAfter(steps, index);
    const calls = message.content.filter(isCall).map(({ toolCallId, toolName, input }) => {
      const result = results.find((each) => each.toolCallId === toolCallId);
      return `You called ${toolName} with ${JSON.stringify(input)}. It answered: ${result ? resultText(result) : ''}`;
    });
    return [textOf(message), ...calls].filter(Boolean);
  });
  return lines.length === 0
    ? ''
    : [
        'You have made these calls for it already. What they changed is changed, so never make a change again. Go on from their answers:',
        ...lines,
      ].join('\n\n');
}

/**
 * The newest question alone, with all that came before it and all that was done for it told as text. Every
 * server takes a single question.
 */
export function asOneQuestion(prompt: LanguageModelV4Prompt): LanguageModelV4Prompt {
  const place = questionIn(prompt);
  const question = prompt[place];
  if (question?.role !== 'user') return prompt;
  const earlier = prompt.slice(0, place);
  // The account of the conversation leaves out what is oldest, which a summary must never be.
  const summaries = earlier.flatMap((message) => (isSummary(message) ? textOf(message) : []));
  const turns = [...earlier.filter((message) => !isSummary(message)), question].reduce(append, []);
  const history = composeContinuationHistory({ history: turnsOf(turns.slice(0, -1)) });
  const before = [...summaries, history].filter(Boolean);
  const done = stepsAsText(prompt.slice(place + 1));
  if (before.length === 0 && !done) return prompt;
  const told = (text: string) => (text ? [{ type: 'text' as const, text }] : []);
  const content = [
    ...told(before.length > 0 ? [...before, 'The user now says:'].join('\n\n') : ''),
    ...question.content,
    ...told(done),
  ];
  return [...prompt.filter(({ role }) => role === 'system'), { role: 'user', content }];
}
