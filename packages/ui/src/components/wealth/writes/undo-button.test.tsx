import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { UndoButton } from './undo-button.tsx';

afterEach(cleanup);

it('undoes once for a double click, and once for each press of a key', async () => {
  const onUndo = vi.fn();
  render(<UndoButton onUndo={onUndo}>Undo</UndoButton>);
  await userEvent.dblClick(screen.getByRole('button'));
  expect(onUndo).toHaveBeenCalledTimes(1);
  await userEvent.keyboard('{Enter} ');
  expect(onUndo).toHaveBeenCalledTimes(3);
});
