import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import { cleanup, renderHook } from '@testing-library/react';
import { afterEach, expect, it, vi } from 'vitest';
import type { RunStatus } from '../chat/run-status.ts';
import { useDataRefresh } from './data-refresh.ts';
import { turnRefreshDomains, useTurnRefresh } from './turn-refresh.ts';

const asked: ChatViewMessage = { id: 'q', role: 'user', parts: [] };
const called = (...names: string[]): ChatViewMessage => ({
  id: names.join(),
  role: 'assistant',
  parts: names.map((name) => ({ kind: 'tool', name, status: 'error' })),
});

afterEach(cleanup);

it.each([
  [
    [asked, called('wealth_record', 'web_search'), called('set_default_model', 'wealth_record')],
    ['wealth', 'ai-settings'],
  ],
  [[called('wealth_record'), asked, called('wealth_get')], []],
  [[asked, called('wealth_record'), asked], ['wealth']],
  [[called('delete_automation')], ['automations']],
])('names what the latest turn changed (case %#)', (messages, domains) => {
  expect(turnRefreshDomains(messages)).toEqual(domains);
});

it.each<[RunStatus[], number]>([
  [['submitted', 'streaming'], 0],
  [['submitted', 'streaming', 'idle', 'idle'], 1],
  [['streaming', 'error', 'idle'], 1],
  [['error', 'idle'], 0],
])('through %j the wealth screens read again %d times', (statuses, times) => {
  const onRefresh = vi.fn();
  renderHook(() => useDataRefresh('wealth', onRefresh));
  const { rerender } = renderHook((status?: RunStatus) =>
    useTurnRefresh(status ?? 'idle', status ? [called('wealth_record')] : []),
  );
  for (const status of statuses) rerender(status);
  expect(onRefresh).toHaveBeenCalledTimes(times);
});

it('tells of the writes of a run whose chat was left', () => {
  const onRefresh = vi.fn();
  renderHook(() => useDataRefresh('wealth', onRefresh));
  const { rerender } = renderHook((isLeft) =>
    useTurnRefresh(isLeft ? 'idle' : 'streaming', isLeft ? [] : [called('wealth_record')]),
  );
  rerender(true);
  expect(onRefresh).toHaveBeenCalledOnce();
});
