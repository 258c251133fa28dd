// The templates of some models write the tag that opens their thoughts. The answer then begins with the thoughts, and
// only their end is marked.
import { isTextPart, type StreamedMessage, withParts } from './streamed-message.ts';

/** In backticks the tag is only spoken of. */
const THOUGHTS_END = /(?<!`)<\/think>\s*/;

/** The text without the thoughts that it begins with. */
export const withoutThoughts = (text: string) => text.slice(thoughtsLength(text));

function thoughtsLength(text: string) {
  const end = THOUGHTS_END.exec(text);
  return end ? end.index + end[0].length : 0;
}

/** The message, with thoughts that stand in its text as parts of their own. */
export function withThoughtsApart<Message extends StreamedMessage>(message: Message): Message {
  const parts = message.parts.flatMap((part) => {
    if (!isTextPart(part)) return part;
    const [thoughts = ''] = part.text.split(THOUGHTS_END, 1);
    const answer = withoutThoughts(part.text);
    if (answer === part.text) return part;
    return [
      { ...part, type: 'reasoning', text: thoughts.trim() },
      { ...part, text: answer },
    ].filter(({ text }) => text !== '');
  });
  return withParts(message, parts);
}
