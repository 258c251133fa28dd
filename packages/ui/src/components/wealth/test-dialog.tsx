import { cleanup, render, screen, waitFor } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { type ReactNode, useState } from 'react';
import { toast } from 'sonner';
import { expect, onTestFinished, vi } from 'vitest';
import type { OpenState } from '../ui/form-dialog.tsx';
import { createTestHost, type TestRequest, watchReadsAgain } from './test-host.tsx';

export type Answerer = (request: TestRequest) => unknown;

export const field = (name: string) => screen.getByRole<HTMLInputElement>('textbox', { name });
export const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name });
export const closed = () => waitFor(() => expect(screen.queryByRole('dialog')).toBeNull());
export const refusal = (message: string, details?: object) =>
  Response.json({ error: 'validation', message, details }, { status: 400 });

/** Mounts a dialog as a page does that always holds it, and opens it with a button. It starts open. */
export function showDialog(draw: (state: OpenState) => ReactNode, answer: Answerer) {
  const host = createTestHost({ answer });
  const user = userEvent.setup();
  const onLanded = watchReadsAgain(host.queryClient);
  const toasts: string[] = [];
  for (const tone of ['success', 'error', 'warning'] as const)
    vi.spyOn(toast, tone).mockImplementation((text) => toasts.push(`${tone}: ${text}`));
  onTestFinished(() => {
    cleanup();
    vi.restoreAllMocks();
  });

  function Page() {
    const [open, onOpenChange] = useState(true);
    return (
      <>
        <button type="button" onClick={() => onOpenChange(true)}>
          Open
        </button>
        {draw({ open, onOpenChange })}
      </>
    );
  }
  render(<Page />, { wrapper: host.wrapper });

  return {
    ...host,
    user,
    toasts,
    onLanded,
    writes: () => host.requests.filter(({ method }) => method !== 'GET').map(({ body }) => body),
    async fill(name: string, text: string) {
      // A dialog takes the focus a frame after it has opened.
      await waitFor(() => expect(screen.getByRole('dialog').contains(document.activeElement)).toBe(true));
      await user.clear(field(name));
      await user.paste(text);
    },
    async choose(name: string) {
      await user.click(screen.getByRole('combobox'));
      await user.click(await screen.findByRole('option', { name }));
    },
    press: (name: string) => user.click(button(name)),
    answerWith: (name: string) => user.click(screen.getByRole('radio', { name })),
    async reopen() {
      await closed();
      await user.click(button('Open'));
    },
  };
}
