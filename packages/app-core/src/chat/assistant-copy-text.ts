import type { ChatViewPart } from '@orvelle/ai/chat-view-message.ts';

/** A turn's prose as raw markdown. Reasoning and tool rows stay out: the reader never saw them as prose. */
export const assistantCopyText = (parts: readonly ChatViewPart[]) =>
  parts
    .flatMap((part) => (part.kind === 'text' ? [part.text] : []))
    .join('\n\n')
    .trim();
