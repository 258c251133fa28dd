import { expect, it } from 'vitest';
import { asRunEvent, isRunEvent } from './run-events.ts';

it.each([
  [{ type: 'delta', text: '' }, true],
  [{ type: 'reasoning' }, false],
  [{ type: 'tool', name: 'x', status: 'failed', detail: 7 }, true],
  [{ type: 'tool', name: 'x', status: 'running' }, false],
  [{ type: 'permission-request', requestId: 'r', toolName: 'x' }, true],
  [{ type: 'permission', toolName: 'x' }, false],
  [{ type: 'question-request', requestId: 'r', questions: [] }, true],
  [{ type: 'question-request', requestId: 'r', questions: [{ question: 'Which?' }, null] }, false],
  [{ type: 'retry', withdrawn: { delta: 3, reasoning: 0 } }, true],
  [{ type: 'retry', withdrawn: { delta: 3 } }, false],
  [{ type: 'error', message: null }, false],
  [{ type: 'done' }, true],
  ['done', false],
  [null, false],
])('takes %j for a run event: %s', (value, expected) => {
  expect(isRunEvent(value)).toBe(expected);
  expect(asRunEvent({ type: 'run.event', event: value })).toBe(expected ? value : null);
  expect(asRunEvent({ type: 'run.started', event: value })).toBeNull();
});
