import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';

/** The words of a message, without its calls, cards and files. */
export const viewText = ({ parts }: ChatViewMessage) =>
  parts
    .map((part) => (part.kind === 'text' ? part.text : ''))
    .join('')
    .trim();
