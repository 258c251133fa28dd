import { expect, it } from 'vitest';
import {
  type ContextUsage,
  latestReportedUsage,
  rememberSessionUsage,
  reportedContextUsage,
} from './context-usage.ts';

const turn = (inputTokens: unknown, outputTokens: unknown) => ({
  metadata: { usage: { inputTokens, outputTokens } },
});

it('finds the newest turn that was really measured', () => {
  const unmeasured = [turn(0, 0), turn(-1, 5), turn('9', 1), turn(Number.POSITIVE_INFINITY, 1), {}];
  expect(latestReportedUsage(unmeasured)).toBeNull();
  expect(latestReportedUsage([turn(1, 1), turn(900, 0), ...unmeasured])).toEqual({
    inputTokens: 900,
    outputTokens: 0,
  });
});

it('files usage by conversation, and hands back the same record when nothing changes', () => {
  const usage: ContextUsage = { tokens: 10, source: 'reported' };
  const record = Object.freeze({ first: usage });

  expect(rememberSessionUsage(record, 'second', usage)).toEqual({ first: usage, second: usage });
  expect(rememberSessionUsage(record, 'first', null)).toEqual({});
  expect(rememberSessionUsage(record, null, usage)).toBe(record);
  expect(rememberSessionUsage(record, 'second', null)).toBe(record);
});

it.each([
  [{ contextTokens: 0, inputTokens: 1000, outputTokens: 200 }, undefined, { tokens: 1200 }],
  [{ inputTokens: 1000, outputTokens: 200 }, 1000, { tokens: 1000, contextWindow: 1000 }],
  [{ contextTokens: 50, inputTokens: 9000, contextWindow: 8000 }, 1000, { tokens: 50, contextWindow: 8000 }],
  [{ inputTokens: 0 }, 1000, null],
])('a run that reports %j against the window %s fills %j', (usage, window, expected) => {
  expect(reportedContextUsage(usage, window)).toStrictEqual(expected && { ...expected, source: 'reported' });
});
