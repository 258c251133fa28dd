import { PREVIEW_DETAIL_START, REPEAT_DETAIL_START } from '@orvelle/runner-protocol/run-events.ts';
import { expect, it } from 'vitest';
import { endEvent, startEvent } from './tool-rows.ts';

it.each([true, false])('tells a preview (%s) from a write, however late the flag stands', (preview) => {
  const fields = { note: 'n'.repeat(200), preview };
  const row = { name: 'mcp__orvelle__wealth_record', input: fields };
  const events = [startEvent(row), endEvent(row, { failed: false, text: JSON.stringify(fields) })];
  expect(
    events.map((event) => event.type === 'tool' && event.detail?.startsWith(PREVIEW_DETAIL_START)),
  ).toEqual([preview, preview]);
});

it('tells a refusal that only asks something from a failure', () => {
  const refusal = { error: 'validation', message: 'Does it include this?' };
  const ends = [refusal, { ...refusal, dates: { now: 'No' } }].map((result) =>
    endEvent({ name: 'wealth_record', input: {} }, { failed: false, text: JSON.stringify(result) }),
  );
  expect(ends).toMatchObject([
    { status: 'failed', detail: refusal.message },
    { status: 'completed', detail: expect.stringMatching(`^${PREVIEW_DETAIL_START}`) },
  ]);
});

it('tells a change that was saved before from a new one', () => {
  const text = JSON.stringify({ ok: true, note: 'n'.repeat(200), alreadySaved: true });
  expect(endEvent({ name: 'wealth_record', input: {} }, { failed: false, text })).toMatchObject({
    detail: expect.stringMatching(`^${REPEAT_DETAIL_START}`),
  });
});
