import { englishTranslator } from '@orvelle/app-core/i18n/english-translator.ts';
import { TranslatorContext } from '@orvelle/app-core/i18n/use-translations.tsx';
import { act, cleanup, render, renderHook, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import type { ReactNode } from 'react';
import { toast } from 'sonner';
import { afterEach, expect, it, vi } from 'vitest';
import { Switch } from '../components/ui/switch.tsx';
import { type Opening, useWrite } from './use-write.ts';

afterEach(() => {
  cleanup();
  vi.restoreAllMocks();
});

const wrapper = ({ children }: { children: ReactNode }) => (
  <TranslatorContext value={englishTranslator}>{children}</TranslatorContext>
);

function dialog() {
  const onOpenChange = vi.fn();
  const hook = renderHook((open: boolean) => useWrite({ open, onOpenChange }), {
    initialProps: true,
    wrapper,
  });

  /** Starts a write that stays on its way until the returned function is called. */
  function start(end: (opening: Opening) => void) {
    const answer = Promise.withResolvers<void>();
    let ended: Promise<unknown>;
    act(() => {
      ended = hook.result.current.run((opening) => answer.promise.then(() => end(opening)));
    });
    return () =>
      act(() => {
        answer.resolve();
        return ended;
      });
  }
  return { ...hook, onOpenChange, start };
}

it('speaks to the opening that started it, and to no later one', async () => {
  const errorToast = vi.spyOn(toast, 'error');
  const { start, result, rerender, onOpenChange } = dialog();
  const end = ({ close, showError }: Opening) => [showError('Taken'), close()];
  await start(end)();
  expect([result.current.error, onOpenChange.mock.calls]).toEqual(['Taken', [[false]]]);

  const answerLate = start(end);
  rerender(false);
  rerender(true);
  await answerLate();
  expect([result.current.error, onOpenChange.mock.calls]).toEqual([null, [[false]]]);
  expect(errorToast.mock.calls.map(([text]) => text)).toEqual(['Taken']);
});

it('ignores a press while a write is on its way, and one on a closing surface', async () => {
  const { start, result, rerender } = dialog();
  const ignored = vi.fn();
  const answer = start(() => {});
  expect(result.current.isBusy).toBe(true);
  await start(ignored)();
  await answer();
  expect(result.current.isBusy).toBe(false);
  rerender(false);
  await start(ignored)();
  expect(ignored).not.toHaveBeenCalled();
});

it('takes a double click for one press, however quick the first write was, but two Enters for two', async () => {
  const work = vi.fn();
  function Row() {
    const write = useWrite();
    return <input type="button" onClick={() => write.run(work)} />;
  }
  render(<Row />, { wrapper });
  await userEvent.dblClick(screen.getByRole('button'));
  expect(work).toHaveBeenCalledOnce();
  await userEvent.keyboard('{Enter}{Enter}');
  expect(work).toHaveBeenCalledTimes(3);
});

it('takes a double click on a switch for one press too', async () => {
  const work = vi.fn();
  function Row() {
    const write = useWrite();
    return <Switch checked={false} onCheckedChange={() => write.run(work)} />;
  }
  render(<Row />, { wrapper });
  await userEvent.dblClick(screen.getByRole('switch'));
  expect(work).toHaveBeenCalledOnce();
});
