import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { ConfirmDialog, type ConfirmDialogProps } from './confirm-dialog.tsx';

afterEach(cleanup);

function ask(props: Partial<ConfirmDialogProps> = {}) {
  const host = { onConfirm: vi.fn(), onOpenChange: vi.fn() };
  render(
    <ConfirmDialog
      open
      title="Archive it?"
      confirmLabel="Archive"
      cancelLabel="Cancel"
      {...host}
      {...props}
    />,
  );
  return host;
}

const press = (name: string) => userEvent.click(screen.getByRole('button', { name }));

it('confirms without closing itself', async () => {
  const host = ask({ description: 'Its history stays.' });
  await press('Archive');
  expect(host.onConfirm).toHaveBeenCalledOnce();
  expect(host.onOpenChange).not.toHaveBeenCalled();
  screen.getByRole('dialog', { name: 'Archive it?', description: 'Its history stays.' });
});

it.each([
  ['Cancel', () => press('Cancel')],
  ['the corner button', () => press('Close')],
  ['Escape', () => userEvent.keyboard('{Escape}')],
  ['a press outside', () => userEvent.click(document.querySelector('[data-slot=dialog-overlay]')!)],
])('%s asks the host to close', async (_, dismiss) => {
  const host = ask();
  await dismiss();
  expect(host.onOpenChange.mock.calls).toEqual([[false]]);
  expect(host.onConfirm).not.toHaveBeenCalled();
});

it('while busy takes no second press, but still passes on the corner button', async () => {
  const host = ask({ busy: true });
  await press('Archive');
  await press('Cancel');
  expect(host.onConfirm).not.toHaveBeenCalled();
  expect(host.onOpenChange).not.toHaveBeenCalled();
  await press('Close');
  expect(host.onOpenChange.mock.calls).toEqual([[false]]);
});
