import { act, cleanup, render, renderHook, screen } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import {
  clearComposerInvitation,
  consumeComposerFocus,
  requestComposerFocus,
  useComposerInvitation,
  useFocusSignal,
} from './composer-focus.ts';

function watch() {
  render(<input aria-label="Search" />);
  const { result } = renderHook(() => ({ id: useFocusSignal(), isInviting: useComposerInvitation() }));
  const answer = (id = result.current.id) => act(() => consumeComposerFocus(id ?? 0));
  return { result, answer, focusField: () => act(() => screen.getByRole('textbox').focus()) };
}

afterEach(() => {
  cleanup();
  clearComposerInvitation();
});

it('lets only the answer to the newest request end it, and the invitation outlast both', () => {
  const { result, answer, focusField } = watch();
  focusField();
  act(() => requestComposerFocus({ invite: true }));
  const older = result.current.id;
  act(() => requestComposerFocus());
  answer(older);
  expect(result.current.id).toBeGreaterThan(older ?? Number.NaN);
  answer();
  expect(result.current).toEqual({ id: null, isInviting: true });
});

it('takes the caret from nobody unasked', () => {
  const { result, focusField } = watch();
  act(() => requestComposerFocus({ courtesy: true }));
  expect(result.current.id).not.toBeNull();
  focusField();
  expect(result.current.id).toBeNull();

  act(() => requestComposerFocus({ courtesy: true, invite: true }));
  expect(result.current).toEqual({ id: null, isInviting: true });
});
