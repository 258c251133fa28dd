import { expect, it } from 'vitest';
import { computeContextMeter, formatTokenCount } from './context-meter.ts';

it.each([
  [1, 1, 'normal'],
  [13_400, 7, 'normal'],
  [14_000, 7, 'normal'],
  [99_999, 50, 'normal'],
  [100_000, 50, 'warn'],
  [140_000, 70, 'critical'],
  [250_000, 125, 'critical'],
])('%i of 200,000 tokens is %i percent, %s', (tokens, percent, level) => {
  const meter = computeContextMeter({ tokens, source: 'reported', contextWindow: 200_000 }, 1_000);
  expect(meter).toMatchObject({ usedTokens: tokens, contextWindow: 200_000, percent, level });
});

it("has a meter before the first turn only when the model's window is known", () => {
  expect(computeContextMeter(null)).toBeNull();
  expect(computeContextMeter({ tokens: 0, source: 'reported', contextWindow: 200_000 })).toBeNull();
  expect(computeContextMeter(null, 200_000)).toMatchObject({
    usedTokens: 0,
    percent: 0,
    source: 'estimated',
  });
});

it('raises no alarm over a count without a window', () => {
  const meter = computeContextMeter({ tokens: 500_000, source: 'estimated' }, 200_000);
  expect(meter).toMatchObject({ contextWindow: null, fraction: null, percent: null, level: 'normal' });
});

it.each([
  [-5, '0'],
  [999, '999'],
  [999.5, '1k'],
  [1_049, '1k'],
  [1_050, '1.1k'],
  [128_000, '128k'],
  [999_950, '1000k'],
  [1_000_000, '1M'],
  [1_250_000, '1.3M'],
])('%d tokens read %s', (tokens, text) => {
  expect(formatTokenCount(tokens)).toBe(text);
});
