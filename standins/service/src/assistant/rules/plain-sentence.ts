import { DATES, MONTH } from './grammar.ts';

const SOME_DAY = `((?:on |in )?(?:${DATES}))`;

/** Many ways to say one thing are brought to the one that the patterns know. In order. */
const REWORDINGS: [string, string][] = [
  // Left in, they would name a second holding: "Actually the car".
  [
    '^(?:(?:(?:oops|sorry|actually|also|well|wait|no wait|i think|i meant?),?|(?:ok|okay|so|hi|hello|hey|no)(?:,|(?= (?:i|we|it|my|our|the) ))|and|but) )+',
    '',
  ],
  ['^(?:can|could|would) you (.+?)\\??$', '$1'],
  [',? please(\\??)$', '$1'],
  ['\\bnetworth\\b', 'net worth'],
  ["'s (worth|now) ", ' is $1 '],
  ['\\bthis (?:morning|afternoon|evening)\\b', 'today'],
  [`\\b(?:the )?(\\d\\d?(?:st|nd|rd|th)) of (${MONTH})\\b`, '$1 $2'],
  // The date goes last, or it would be taken for a part of the name before it.
  [`^(?:${SOME_DAY}),? ((?:i|we|my|our|the|it)\\b.*[^?])$`, '$2 $1'],
  [` ${SOME_DAY},? ((?:for|at|into|paid into) .*[^?])$`, ' $2 $1'],
];

// A year or a month alone looks back for the blank before its "in".
const RULES = REWORDINGS.map(([source, to]) => [new RegExp(source.replace(/^\^/, '^ '), 'i'), to] as const);

export const plainSentence = (sentence: string) =>
  RULES.reduce((text, [pattern, to]) => ` ${text}`.replace(pattern, to).trim(), sentence);
