import { stripHtml } from '@orvelle/utils/helpers/text.ts';

const BLOCK_EDGE = /<\/?(?:p|div|ul|ol|li|h[1-6]|blockquote)(?:\s[^>]*)?>/i;
const LINE_BREAK = /<\/?br\s*\/?>/gi;
const CHARACTER_REFERENCE = /&#?[a-z\d]+;/gi;

/** A stored message as a person reads it, a line for each block. Show it as text only. */
export function messageText(message: string): string {
  return message
    .split(BLOCK_EDGE)
    .map((block) => stripHtml(block.replace(LINE_BREAK, '\n')))
    .filter(Boolean)
    .join('\n')
    .replace(CHARACTER_REFERENCE, decodeReference);
}

/** The same on one line, for rows and toasts. */
export const messageLine = (message: string) => messageText(message).replace(/\s+/g, ' ');

/** The page knows all two thousand names already. Only a lone reference ever reaches its parser. */
function decodeReference(reference: string): string {
  const decoder = document.createElement('span');
  decoder.innerHTML = reference;
  return decoder.textContent;
}
