import { expect, it } from 'vitest';
import {
  isApprovalRequiredAnswer,
  isHeldForApprovalAnswer,
  isViewConfirmPreview,
} from './approval-answers.ts';
import { isToolOutputPart, toolOutputPart } from './display-parts.ts';
import { revealHiddenCharacters } from './hidden-characters.ts';
import { isToolApprovalPart } from './tool-approval.ts';
import { isFailedToolResult } from './tool-failure.ts';
import { toolTitle } from './tool-name.ts';

const preview = { input: '{}', digest: 'd', items: [{ label: 'Value', before: null, after: '2' }] };

it.each([
  [{}, true],
  [{ preview, decision: 'cancelled' }, true],
  [{ runId: '' }, false],
  [{ decision: 'pending' }, false],
  [{ preview: null }, false],
  [{ preview: { ...preview, digest: undefined } }, false],
  [{ preview: { ...preview, problem: 'other' } }, false],
  [{ preview: { ...preview, items: [{ label: 'Value', target: null }] } }, false],
  [{ preview: { ...preview, items: [{ label: 'Value', after: null }] } }, false],
])('an approval card with %j passes: %s', (change, expected) => {
  const data = { runId: 'r', toolCallId: 'c', ...change };
  expect(isToolApprovalPart({ type: 'data-tool-call-approval', data })).toBe(expected);
});

const required = {
  tool: 't',
  title: '',
  ask: '',
  code: 'c',
  argument: 'approval_code',
  expiresInSeconds: 60,
};

it.each([
  [isApprovalRequiredAnswer, { status: 'approval_required', preview, next: '', ...required }],
  [isViewConfirmPreview, { status: 'preview', preview, next: '' }],
  [isHeldForApprovalAnswer, { status: 'held', preview, tool: 't', toolCallId: 'c' }],
])('an answer with a preview needs each of its members (%#)', (guard, answer) => {
  expect(guard(answer)).toBe(true);
  for (const name of Object.keys(answer)) expect(guard({ ...answer, [name]: undefined }), name).toBe(false);
});

it('keeps a tool answer up to 32,000 characters of JSON', () => {
  expect(isToolOutputPart(toolOutputPart('c', 'x'.repeat(31_998)))).toBe(true);
  expect(isToolOutputPart(toolOutputPart('c', null))).toBe(true);
  for (const output of ['x'.repeat(31_999), undefined, 1n]) expect(toolOutputPart('c', output)).toBeNull();
});

it.each([
  ['\n tool_failed: x', true],
  ['Invalid input: amount', true],
  ['approval_invalid:', true],
  ['Tool_failed: x', false],
  ['approval_required', false],
  [{ error: 'tool_failed: x' }, false],
])('%j is a failure: %s', (output, expected) => {
  expect(isFailedToolResult(output)).toBe(expected);
});

it.each([
  ['  a b ', 'mark', '[U+0020][U+0020]a b[U+0020]'],
  ['  ', 'mark', '[U+0020][U+0020]'],
  ['a\r\nb \n', 'mark', 'a[U+000D]↵\nb ↵\n'],
  ['a\r\nb', 'keep', 'a[U+000D]\nb'],
  ['1\u202E00\u00A0€', 'mark', '1[U+202E]00[U+00A0]€'],
  ['👩\u200D💻\u{E0100}\uD800\u3164', 'mark', '👩[U+200D]💻[U+E0100][U+D800][U+3164]'],
] as const)('reveals %j (%s)', (text, lineBreaks, expected) => {
  expect(revealHiddenCharacters(text, { lineBreaks })).toBe(expected);
});

it.each([
  ['mcp__orvelle__wealth_portfolio', 'Wealth portfolio'],
  ['AskUserQuestion', 'Ask user question'],
  ['mcp__x', 'Mcp x'],
  ['___', '___'],
])('%s reads %s', (name, expected) => {
  expect(toolTitle(name)).toBe(expected);
});
