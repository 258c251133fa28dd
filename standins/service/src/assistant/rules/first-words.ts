// Rules can't say what a text is about, so a title and a summary are its first words.
import { clip, oneLine } from '@orvelle/runner-protocol/continuation.ts';
import { capitalized } from '@orvelle/utils/helpers/text.ts';

const MAX_TITLE = 48;
const MAX_TURN = 160;
const MAX_TURNS = 40;

export function titleByRule(text: string) {
  const [sentence = ''] = oneLine(text).split(/(?<=[.!?]) /);
  const whole = sentence.replace(/[\s.:]+$/, '');
  const title = whole.length <= MAX_TITLE ? whole : clip(whole, MAX_TITLE).replace(/ \S*…$/, '…');
  return capitalized(title);
}

export function summaryByRule(transcript: string) {
  const turns = transcript.split(/\n(?=(?:user|assistant): )/).slice(-MAX_TURNS);
  return ['How the latest turns began:', ...turns.map((turn) => `- ${clip(oneLine(turn), MAX_TURN)}`)].join(
    '\n',
  );
}
