import type { StreamedPart } from '@orvelle/ai/streamed-message.ts';
import { type SuspendedQuestionPart, suspendedQuestionPart } from '@orvelle/ai/suspended-question.ts';
import { expect, it, vi } from 'vitest';
import { markQuestionsSkipped } from './mark-questions.ts';

const question = (data: Partial<SuspendedQuestionPart['data']> = {}) =>
  suspendedQuestionPart({ runId: 'run', suspendPayload: { question: 'Which?' }, ...data });
const call = (toolCallId: string, state: string) => ({ type: 'tool-ask_user', toolCallId, state });
const turn = (...parts: StreamedPart[]) => ({ id: 'turn', role: 'assistant', parts });

it.each([
  ['answered', turn(question({ resumed: true }))],
  ['skipped', turn(question({ skipped: true }))],
  ['settled by its result', turn(question({ toolCallId: 'a' }), call('a', 'output-available'))],
  ['without a run', turn(question({ runId: '' }))],
  ['without words', turn(question({ suspendPayload: { question: '' } }))],
])('leaves a question that is %s, and its message, as they are', (_, message) => {
  expect(markQuestionsSkipped([message], () => true)[0]).toBe(message);
});

it('replaces only the question that matches', () => {
  const message = turn(
    question({ toolCallId: '' }),
    question({ toolCallId: 'a' }),
    call('a', 'input-available'),
  );
  const before = structuredClone(message);
  const matches = vi.fn(({ toolCallId }: { toolCallId?: string }) => toolCallId === 'a');
  const [marked] = markQuestionsSkipped([message], matches);
  expect(matches.mock.calls).toStrictEqual([[{ runId: 'run' }], [{ runId: 'run', toolCallId: 'a' }]]);
  expect(marked?.parts[0]).toBe(message.parts[0]);
  expect(marked?.parts[1]).toEqual(question({ toolCallId: 'a', skipped: true }));
  expect(message).toEqual(before);
});
