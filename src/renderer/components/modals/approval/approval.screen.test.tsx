import { createEmitter } from '@orvelle/utils/helpers/emitter.ts';
import { act, screen, waitFor, within } from '@testing-library/react';
import { expect, it, vi } from 'vitest';
import { openScreen } from '../../../../../screen-tests/open-screen.tsx';
import type { ToolApprovalPrompt } from '../../../../bridge/payloads/agents.ts';
import { session } from '../../../lib/session/session-store.ts';

const PREVIEW = { input: '{"a":1}', digest: 'd', items: [{ label: 'Value', before: '1', after: '2' }] };
const HELD = { action: 'app-tool', toolName: 'wealth_record', preview: PREVIEW };
const SCHEDULE = { name: 'Digest', prompt: 'a\n\nb', cadence: { intervalMinutes: 5 }, enabled: true };

async function openWithHost() {
  const prompts = createEmitter<ToolApprovalPrompt>();
  const dismissals = createEmitter<string>();
  const answer = vi.fn(async (_id: string, _allow: boolean) => {});
  const automationApproval = { onRequest: prompts.subscribe, onDismiss: dismissals.subscribe, answer };
  const { user } = await openScreen(<input />, { bridge: { automationApproval } });
  return {
    user,
    answers: answer.mock.calls,
    ask: (...asked: ToolApprovalPrompt[]) =>
      act(() => asked.forEach((prompt) => void prompts.publish(prompt))),
    dismiss: (id: string) => act(() => dismissals.publish(id)),
  };
}

/**
 * Makes the page's time pass by a millisecond with each turn of the event loop. The dialog's pauses then never end
 * before the next press, however busy the machine is.
 */
const slowTime = () => vi.useFakeTimers({ shouldAdvanceTime: true, advanceTimeDelta: 1 });

const dialog = async () => within(await screen.findByRole('dialog'));
const closed = () => waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());

it('says yes only through Allow, and only to the prompt that was shown', async () => {
  const { user, ask, dismiss, answers } = await openWithHost();
  ask(
    { id: 'unreadable', request: { ...HELD, preview: { input: '' } } },
    { id: 'first', request: HELD },
    { id: 'second', request: HELD },
  );
  const allow = (await dialog()).getByRole<HTMLButtonElement>('button', { name: 'Allow' });
  dismiss('second');
  await waitFor(() => expect(allow.disabled).toBe(false));
  await user.dblClick(allow);
  await closed();

  slowTime();
  ask({ id: 'escaped', request: HELD });
  const late = (await dialog()).getByRole<HTMLButtonElement>('button', { name: 'Allow' });
  expect(late.disabled).toBe(true);
  // These were meant for what was on screen before.
  await user.keyboard('{Escape}');
  await user.click(document.querySelector('[data-slot=dialog-overlay]')!);
  await waitFor(() => expect(late.disabled).toBe(false));
  await user.keyboard('{Escape}');
  await closed();

  ask({ id: 'withdrawn', request: { ...HELD, preview: { ...PREVIEW, problem: 'too_large' } } });
  expect((await dialog()).queryByRole('button', { name: 'Allow' })).toBeNull();
  dismiss('withdrawn');
  await closed();

  ask({ id: 'signed out', request: HELD });
  await dialog();
  await act(() => session.store.getState().signOut());
  await closed();
  expect(answers).toEqual([
    ['unreadable', false],
    ['second', false],
    ['first', true],
    ['escaped', false],
    ['signed out', false],
  ]);
});

it('waits until nobody types, and does not open when the request was withdrawn meanwhile', async () => {
  const { user, ask, dismiss, answers } = await openWithHost();
  const field = screen.getByRole<HTMLInputElement>('textbox');
  slowTime();
  await user.type(field, 'half a ');
  ask({ id: 'withdrawn', request: HELD });
  dismiss('withdrawn');
  ask({ id: 'asked', request: HELD });
  await user.keyboard('sentence');
  expect([field.value, document.activeElement]).toEqual(['half a sentence', field]);
  expect(screen.queryByRole('dialog')).toBeNull();
  await screen.findByRole('dialog');
  dismiss('asked');
  await closed();
  expect(answers).toEqual([]);
});

it('shows what an update replaces, as far as it looks different', async () => {
  const { ask } = await openWithHost();
  const automation = { ...SCHEDULE, prompt: 'a\n \n\n\nb', modelId: 'new\u202E' };
  ask({ id: 'update', request: { action: 'update', automation, current: SCHEDULE } });
  const update = await dialog();
  expect(update.getAllByText(/^Was:/).map(({ textContent }) => textContent)).toEqual(['Was: Default']);
  expect(update.getByText('new[U+202E]')).toBeTruthy();
  expect(update.getByText('7 characters, 5 lines')).toBeTruthy();
});
