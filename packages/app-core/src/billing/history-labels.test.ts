import { expect, it } from 'vitest';
import { englishTranslator } from '../i18n/english-translator.ts';
import { billingDescriptionLabel, billingFeatureLabel } from './history-labels.ts';

const { t } = englishTranslator;

it.each([
  ['AI usage: openai::gpt (12000 in / 340 out)', 'AI usage - 12,000 tokens in, 340 out'],
  ['AI usage: a::b (1 in / 2 out, incl. $0.000 provider fees)', 'AI usage - 1 tokens in, 2 out'],
  [
    'AI usage: a::b (1 in / 2 out, incl. $0.025 provider fees)',
    'AI usage - 1 tokens in, 2 out, incl. $0.03 in provider fees',
  ],
  ['Custom credits purchase: 20', 'Balance top-up: $20.00'],
])('"%s" reads "%s"', (description, label) => {
  expect(billingDescriptionLabel(t, description)).toBe(label);
});

it('names a known feature, and shows any other tag as it is', () => {
  const tags = ['ai.summarize', 'ai.future', 'constructor', ''];
  expect(tags.map((tag) => billingFeatureLabel(t, tag))).toEqual([
    'Compaction',
    'ai.future',
    'constructor',
    '',
  ]);
});
