import { expect, it } from 'vitest';
import { type ContextUsage, latestReportedUsage, rememberSessionUsage } from './context-usage.ts';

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
