import type { ChatViewMessage, ToolCallView } from '@orvelle/ai/chat-view-message.ts';
import { PENDING_ATTACHMENTS } from '@orvelle/app-core/chat/attachments/attachment-kinds.ts';
import { stagePendingFiles } from '@orvelle/app-core/chat/pending-files.ts';
import { act, fireEvent, screen, waitFor } from '@testing-library/react';
import { describe, expect, it, onTestFinished, vi } from 'vitest';
import { splitOnUrls } from './chat-error-notice.tsx';
import { ChatView, type ChatViewProps } from './chat-view.tsx';
import { show } from './test-view.tsx';
import { formatDuration } from './transcript/run-clock.tsx';

const answer = (...parts: ChatViewMessage['parts']): ChatViewMessage => ({
  id: 'a',
  role: 'assistant',
  parts,
});
const field = () => screen.getByRole<HTMLTextAreaElement>('textbox', { name: 'Message' });
const options = () => screen.queryAllByRole('option').map((option) => option.textContent);

function open(given: Partial<ChatViewProps> = {}) {
  const calls = {
    onSend: vi.fn(),
    onStop: vi.fn(),
    onCommand: vi.fn(),
    onLinkClick: vi.fn(),
    onAttachmentError: vi.fn(),
  };
  const props: ChatViewProps = {
    messages: [],
    status: 'idle',
    sessionId: crypto.randomUUID(),
    placeholder: '',
    modelLabel: 'A model',
    onOpenModelPicker() {},
    attachmentCapability: { kinds: ['pdf', 'text'], anyFile: false, maxInlineTextBytes: 100 },
    commands: [
      { id: 'clear', name: 'clear' },
      { id: 'compact', name: 'compact', disabled: true },
    ],
    ...calls,
    ...given,
  };
  const { user, rerender } = show(<ChatView {...props} />);
  return {
    ...calls,
    user,
    props,
    change: (next: Partial<ChatViewProps>) => rerender(<ChatView {...props} {...next} />),
  };
}

describe('the composer', () => {
  it('sends on Enter, also while busy, but not on a line break, a blank or in a composition', async () => {
    const { user, onSend } = open({ status: 'streaming' });
    await user.type(field(), '  {Enter}one{Shift>}{Enter}{/Shift}two ');
    fireEvent.keyDown(field(), { key: 'Enter', isComposing: true });
    expect(onSend).not.toHaveBeenCalled();
    await user.keyboard('{Enter}{Enter}');
    expect(onSend.mock.calls).toEqual([['one\ntwo', undefined]]);
  });

  it('sends from Send alone: not from another button of the form, nor with a click that was meant for Stop', async () => {
    const now = vi.spyOn(performance, 'now').mockReturnValue(10_000);
    onTestFinished(() => now.mockRestore());
    const { user, change, onSend } = open({ status: 'streaming', onClearConversation() {} });
    await user.type(field(), 'the cabin');
    await user.click(screen.getByRole('button', { name: 'Stop' }));
    change({ status: 'idle', onWebSearchChange() {} });
    const send = screen.getByRole('button', { name: 'Send' });
    for (const ms of [10_000, 11_000]) {
      now.mockReturnValue(ms);
      fireEvent.click(send, { detail: 1 });
    }
    now.mockReturnValue(12_000);
    for (const name of ['A model', 'Add photos or PDFs', 'Web search', 'More actions'])
      await user.click(screen.getByRole('button', { name }));
    await user.keyboard('{Escape}');
    expect(onSend).not.toHaveBeenCalled();
    await user.click(screen.getByRole('button', { name: 'Send' }));
    expect(onSend.mock.calls).toEqual([['the cabin', undefined]]);
  });

  it.each([
    ['the cells of a spreadsheet as text', ['text/plain', 'text/html', 'Files'], 'Car\t9000', true],
    ['a picture from a page as a file', ['text/html', 'Files'], '', false],
    ['a file with its name as a file', ['text/plain', 'Files'], 'a.txt', false],
  ])('takes %s', (_case, types, text, isLeftToField) => {
    open();
    const clipboardData = { types, getData: () => text, files: [new File(['a'], 'a.txt')] };
    expect(fireEvent.paste(field(), { clipboardData })).toBe(isLeftToField);
  });

  it('keeps each conversation’s draft, and one that cannot be sent', async () => {
    const { user, change, onSend } = open({ sendDisabled: true });
    await user.type(field(), 'the cabin{Enter}');
    change({ sessionId: 'another' });
    expect(field().value).toBe('');
    change({});
    expect(field().value).toBe('the cabin');
    expect(onSend).not.toHaveBeenCalled();
  });

  it('runs a command in place of sending it, and never a disabled one', async () => {
    const { user, onSend, onCommand } = open();
    await user.type(field(), '/{ArrowUp}{Enter}');
    expect(field().value).toBe('/');
    await user.keyboard('CL{Enter}');
    expect([onCommand.mock.calls, onSend.mock.calls, field().value]).toEqual([[['clear']], [], '']);
  });

  it('lets Escape close the list before it stops the run, for that token only', async () => {
    const { user, onStop } = open({ status: 'streaming' });
    await user.type(field(), '/{Escape}c');
    expect([options(), onStop.mock.calls]).toEqual([[], []]);
    await user.keyboard('{Escape}{Backspace}{Backspace}/');
    expect(options()).toEqual(['/clear', '/compact']);
    expect(onStop).toHaveBeenCalledOnce();
  });

  it('completes a mention from the latest lookup, however late an earlier one answers', async () => {
    const slow = Promise.withResolvers<{ path: string }[]>();
    const { user, onSend } = open({
      mentionSource: async (query) => (query ? [{ path: 'tax 26.csv' }] : slow.promise),
    });
    await user.type(field(), 'read @t');
    await act(async () => slow.resolve([{ path: 'other.txt' }]));
    expect(options()).toEqual(['tax 26.csv']);
    await user.keyboard('{Enter}now{Enter}');
    expect(onSend.mock.calls).toEqual([['read @"tax 26.csv" now', undefined]]);
  });

  it('stages a window drop once, tells of what it refuses, and sends the rest', async () => {
    stagePendingFiles([
      new File(['%PDF'], 'q4.pdf', { type: 'application/pdf' }),
      new File(['a,b'], 'rows.csv', { type: 'text/csv' }),
      new File(['x'], 'shot.png', { type: 'image/png' }),
    ]);
    const { user, onSend, onAttachmentError } = open();
    await screen.findByText('rows.csv');
    expect(onAttachmentError.mock.calls).toEqual([['image_unsupported']]);
    await user.click(screen.getByRole('button', { name: 'Send' }));
    expect(onSend.mock.calls).toEqual([
      [
        'The user attached this file:\n\n``` rows.csv\na,b\n```',
        [expect.objectContaining({ filename: 'q4.pdf' })],
      ],
    ]);
    expect(screen.queryByText('q4.pdf')).toBeNull();
  });

  it('keeps files until it is known what the model takes, and sends no turn ahead of them', async () => {
    const { user, change, onSend } = open();
    change({ attachmentCapability: PENDING_ATTACHMENTS });
    await user.type(field(), 'Read these');
    const files = [new File(['a,b'], 'pasted.csv', { type: 'text/csv' })];
    fireEvent.paste(field(), { clipboardData: { types: ['Files'], getData: () => '', files } });
    act(() => stagePendingFiles([new File(['c,d'], 'dropped.csv', { type: 'text/csv' })]));
    await user.keyboard('{Enter}');
    expect(onSend).not.toHaveBeenCalled();

    change({});
    await screen.findByText('dropped.csv');
    await user.keyboard('{Enter}');
    expect(onSend.mock.calls).toEqual([[expect.stringMatching(/^Read these.*a,b.*c,d/s), undefined]]);
  });

  it('keeps files with their conversation, and from a model that cannot read them', async () => {
    const { user, change, onSend } = open();
    const files = [new File(['%PDF'], 'deed.pdf', { type: 'application/pdf' })];
    fireEvent.paste(field(), { clipboardData: { types: ['Files'], getData: () => '', files } });
    await screen.findByText('deed.pdf');
    change({ sessionId: 'another' });
    expect(screen.queryByText('deed.pdf')).toBeNull();

    change({ attachmentCapability: { kinds: ['text'], anyFile: false, maxInlineTextBytes: 100 } });
    await screen.findByText("This model can't read PDFs. Pick one that accepts documents.");
    await user.type(field(), 'Read it{Enter}');
    expect(onSend).not.toHaveBeenCalled();
    change({});
    await user.type(field(), '{Enter}');
    expect(onSend.mock.calls).toEqual([['Read it', [expect.objectContaining({ filename: 'deed.pdf' })]]]);
  });

  it('leaves a caret request alone until it is on screen', () => {
    const onFocusTaken = vi.fn();
    const { change } = open({ hidden: true, focusSignal: 7, onFocusTaken });
    expect(onFocusTaken).not.toHaveBeenCalled();
    change({ hidden: false });
    expect(onFocusTaken.mock.calls).toEqual([[7]]);
    expect(document.activeElement).toBe(field());
  });

  it('edits a queued turn, removes an emptied one, and keeps Escape from the run', async () => {
    const [onEditQueued, onRemoveQueued] = [vi.fn(), vi.fn()];
    const queuedMessages = [{ id: 'q', text: 'next' }];
    const { user, onStop } = open({ status: 'streaming', queuedMessages, onEditQueued, onRemoveQueued });
    for (const keys of [' no{Escape}', ' one {Enter}', '{Backspace>4/} {Enter}']) {
      await user.click(screen.getByRole('button', { name: 'Edit queued message' }));
      await user.keyboard(keys);
    }
    expect([onEditQueued.mock.calls, onRemoveQueued.mock.calls]).toEqual([[['q', 'next one']], [['q']]]);
    expect(onStop).not.toHaveBeenCalled();
  });
});

describe('the transcript', () => {
  it.each<[Partial<ToolCallView>, RegExp]>([
    [{ name: 'Read', status: 'running', detail: 'notes.md' }, /notes\.mdRunningDetails$/],
    [{ detail: 'tool_failed: No such holding' }, /No such holding.*FailedDetails$/],
    [{ output: { error: 'validation', message: 'No such day' } }, /No such day.*FailedDetails$/],
    [{ detail: 'approval_required' }, /is waiting for your OKWaiting for your answer\.Details$/],
    [{ name: 'ask_user', status: 'running' }, /Waiting for your answer\.Details$/],
    [{ name: 'ask_user', skipped: true }, /^Skipped questionCompleted$/],
    [{ name: 'constructor', detail: '{"a":1}' }, /^[^{]*CompletedDetails$/],
  ])('words the call %j', (call, row) => {
    open({ messages: [answer({ kind: 'tool', name: 'wealth_record', status: 'done', ...call })] });
    expect(document.querySelector('[data-slot=tool-call]')?.textContent).toMatch(row);
  });

  it('never hands one card’s decision to the card that takes its place', async () => {
    const preview = { input: '{}', digest: 'd', items: [] };
    const card = (toolCallId: string) => answer({ kind: 'approval', runId: 'r', toolCallId, preview });
    const { user, change } = open({ messages: [card('one')], onAnswerApproval: async () => 'accepted' });
    await user.click(screen.getByRole('button', { name: 'Approve' }));
    await screen.findByText('Approved');
    change({ messages: [card('two')] });
    expect(screen.queryByText('Approved')).toBeNull();
  });

  it('draws the newest turns first and then all of them, a recap as its marker', async () => {
    const messages = Array.from({ length: 45 }, (_, index) => ({
      ...answer({
        kind: 'text',
        text: index === 0 ? '[Earlier conversation summary]\nShort.' : `Turn ${index}`,
      }),
      id: String(index),
    }));
    open({ messages });
    const turns = () => screen.getAllByText(/^Turn/).map((turn) => turn.textContent);
    expect(turns()).toHaveLength(10);
    await screen.findByText('Earlier history compacted', undefined, { timeout: 20_000 });
    await waitFor(() => expect(turns()).toEqual(messages.slice(1).map(({ id }) => `Turn ${id}`)));
  });

  it.each([
    ['idle', 1],
    ['submitted', 0],
    ['error', 0],
  ] as const)('tells of a reply that was ended before its first word (%s: %i)', (status, times) => {
    open({ status, messages: [{ id: 'q', role: 'user', parts: [{ kind: 'text', text: 'How much?' }] }] });
    expect(screen.queryAllByText('This reply stopped before it was finished.')).toHaveLength(times);
  });

  it('shows how long a run took only in its own conversation', () => {
    const { change } = open({ status: 'streaming', messages: [answer({ kind: 'text', text: 'Done' })] });
    change({ status: 'idle' });
    expect(screen.queryByText(/^\d+s$/)).not.toBeNull();
    change({ status: 'idle', sessionId: 'another' });
    expect(screen.queryByText(/^\d+s$/)).toBeNull();
  });
});

it('writes a duration', () => {
  expect([-5, 999, 59_999, 60_000, 3_600_000].map(formatDuration)).toEqual([
    '0s',
    '0s',
    '59s',
    '01:00',
    '60:00',
  ]);
});

it.each([
  ['See https://a.example/x?y=1&z.', ['https://a.example/x?y=1&z']],
  ['(http://ab) and "https://c.example"...', ['http://ab', 'https://c.example']],
  ['https://a or HTTPS://b.example', []],
])('finds the addresses in %s', (text, addresses) => {
  const runs = splitOnUrls(text);
  expect(runs.flatMap(({ isLink, value }) => (isLink ? [value] : []))).toEqual(addresses);
  expect(runs.map(({ value }) => value).join('')).toBe(text);
});
