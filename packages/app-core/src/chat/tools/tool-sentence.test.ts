import type { ToolCallView } from '@orvelle/ai/chat-view-message.ts';
import { expect, it } from 'vitest';
import { englishTranslator } from '../../i18n/english-translator.ts';
import { tDynamic } from '../../i18n/t-dynamic.ts';
import { toolDisplay } from './tool-display.ts';
import { SENTENCE_TOOLS, toldCall, toolPill, toolSentence } from './tool-sentence.ts';

function read(name: string, more: Partial<ToolCallView>) {
  const call = toldCall({ name, status: 'done' as const, ...more }, englishTranslator.t);
  const { key, values } = toolSentence(call);
  return tDynamic(englishTranslator, `ai.chat.${key}`, values).replaceAll('\u00A0', ' ');
}

const IN_DOUBT = 'May have gone through';
const period = { update_period: { type: 'Vintage cars' }, workspace: 'w' };

it.each<[string, Partial<ToolCallView>, string]>([
  [
    'mcp__x__wealth_record',
    { input: { amount: 120, currency: 'USD', action: 'Income' } },
    'Recorded $120.00 as income',
  ],
  ['wealth_record', { input: { amount: 0.004, currency: 'BTC' } }, 'Recorded BTC 0.004'],
  ['wealth_record', { input: { amount: 120, currency: 'XBTX' } }, 'Recorded 120 XBTX'],
  [
    'wealth_record',
    { input: { amount: 1 }, output: { error: 'E', message: 'Sold' } },
    'Could not record it - Sold',
  ],
  [
    'wealth_record',
    { output: { error: 'E', message: `${'Words and '.repeat(20)}\n a figure.` } },
    `Could not record it - ${'Words and '.repeat(20)}a figure.`,
  ],
  ['wealth_record', { output: { error: 'not_found' } }, 'Could not record it'],
  [
    'wealth_record',
    { output: { error: 'E', message: 'Does it include this?', dates: { now: 'No' } } },
    'Checked what would change - nothing was written',
  ],
  ['wealth_record', { detail: 'tool_failed: Not now' }, 'Could not record it - Not now'],
  [
    'wealth_record',
    { status: 'error', detail: 'approval_declined: x' },
    'Could not record it - you did not allow it',
  ],
  [
    'wealth_record',
    { status: 'error', detail: 'Error: approval_not_given: x' },
    'Could not record it - it was not approved',
  ],
  ['wealth_record', { detail: 'Invalid input: amount' }, 'Could not record it - the request was incomplete'],
  ['wealth_record', { status: 'error', detail: 'outcome_unknown: x' }, IN_DOUBT],
  ['wealth_record', { detail: 'interrupted' }, IN_DOUBT],
  ['wealth_record', { status: 'error', input: { amount: 5 }, detail: 'interrupted' }, IN_DOUBT],
  ['wealth_get', { detail: 'outcome_unknown: x' }, 'Could not read that holding - no answer came'],
  ['Edit', { detail: 'a.txt (interrupted)' }, IN_DOUBT],
  ['WebSearch', { detail: 'rates (interrupted)' }, 'Web search failed - rates (interrupted)'],
  ['wealth_record', { status: 'error', detail: '{"a":1}' }, 'Could not record it'],
  ['wealth_record', { output: { preview: true } }, 'Checked what would change - nothing was written'],
  [
    'wealth_record',
    { detail: '{"preview":true,"ok":tr...' },
    'Checked what would change - nothing was written',
  ],
  [
    'wealth_record',
    { input: { amount: 300 }, output: { ok: true, alreadySaved: true } },
    'Already saved - nothing was written again',
  ],
  ['wealth_record', { detail: '{"alreadySaved":true,"o...' }, 'Already saved - nothing was written again'],
  ['wealth_upsert', { input: { name: 'Car', archive: true, restore: true } }, 'Archived Car'],
  ['wealth_get', { status: 'running', input: { holding: 'hld_9f2' } }, 'Opening one holding…'],
  ['wealth_get', { output: { name: 'eth_wallet' } }, 'Read eth_wallet'],
  ['wealth_search', { output: { total: 0, results: [1] } }, 'Searched your holdings - nothing matched'],
  [
    'wealth_sync_positions',
    { output: { rows: [1], summary: { notOnStatement: [1, 2] } } },
    'Updated 1 holding · 2 not on the statement',
  ],
  [
    'wealth_update_settings',
    { input: period, output: { updatePeriod: { after: { days: 30 } } } },
    'Set Vintage cars to ask monthly',
  ],
  ['wealth_update_settings', { input: { ...period, currency: 'EUR' } }, 'Changed your settings'],
  ['wealth_set_update_period', { input: { type: 'REAL_ESTATE' } }, 'Set how often it asks'],
  ['constructor', {}, 'Ran Constructor'],
])('%s with %j', (name, call, expected) => {
  expect(read(name, call)).toBe(expected);
});

it('does not call a question failed whose run ended first', () => {
  const question = { name: 'mcp__x__ask_user', status: 'done', detail: 'interrupted' } as const;
  expect(toldCall(question, englishTranslator.t).status).toBe('done');
});

it('has a text for every state of every tool with a sentence', () => {
  for (const name of SENTENCE_TOOLS) {
    for (const status of ['running', 'done', 'error'] as const) expect(read(name, { status })).not.toBe('');
  }
});

it.each([
  ['Bash', { command: `a\n ${'b'.repeat(99)}` }, { label: 'Run command', detail: `a ${'b'.repeat(75)}...` }],
  ['read', { file_path: ' ', path: 'C:\\notes\\a.txt' }, { label: 'Read file', detail: 'a.txt' }],
  ['toolsearch', 'query', { label: 'Load tools' }],
  [
    'lookup_price',
    { idempotency_key: 'k', currency: 'Any', ticker: 'VWRL' },
    { label: 'Lookup price', detail: 'VWRL' },
  ],
  ['find', { note: 'n', query: 'null', name: 'Savings' }, { label: 'Find', detail: 'Savings' }],
  ['find', { id: crypto.randomUUID(), other: 'a1'.repeat(12) }, { label: 'Find' }],
])('labels %s with %j', (name, input, expected) => {
  expect(toolDisplay(name, input)).toEqual(expected);
});

it('puts a summary on the pill, unless it is JSON', () => {
  const pills = ['ls -l', ' [1]'].map((detail) => toolPill({ name: 'bash', status: 'done', detail }));
  expect(pills).toEqual(['ls -l', undefined]);
});
