import { takePendingFiles } from '@orvelle/app-core/chat/pending-files.ts';
import { cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { DropAnywhere } from './drop-anywhere.tsx';

const statement = new File(['1'], 'statement.pdf');
const FILES = { dataTransfer: { types: ['Files'], files: [statement] } };
const TEXT = { dataTransfer: { types: ['text/plain'], files: [] } };

function mount() {
  const found: File[][] = [];
  render(
    <>
      <DropAnywhere label="Drop it" onDropped={() => found.push(takePendingFiles())} />
      <p data-drop-surface="chat">Chat</p>
    </>,
  );
  return { found, isFramed: () => screen.queryByText('Drop it') !== null };
}

afterEach(cleanup);

it('frames a file drag, except over a surface of its own, and stages the files before it reports', () => {
  const { found, isFramed } = mount();
  fireEvent.dragOver(screen.getByText('Chat'), FILES);
  expect(isFramed()).toBe(false);
  fireEvent.dragOver(document.body, FILES);
  expect(isFramed()).toBe(true);
  const isLeftToThePlatform = fireEvent.drop(document.body, FILES);
  expect([isLeftToThePlatform, isFramed(), found]).toEqual([false, false, [[statement]]]);
});

it('leaves a dragged text alone', () => {
  const { found, isFramed } = mount();
  expect(fireEvent.dragOver(document.body, TEXT)).toBe(true);
  expect(isFramed()).toBe(false);
  expect(fireEvent.drop(document.body, TEXT)).toBe(true);
  expect(found).toEqual([]);
});
