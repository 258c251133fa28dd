import { act, fireEvent, screen } from '@testing-library/react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { show } from '../test-view.tsx';
import { Reasoning } from './reasoning.tsx';

const header = () => screen.getByRole('button');
const isOpen = () => header().getAttribute('aria-expanded') === 'true';
const pass = (ms: number) => act(() => void vi.advanceTimersByTime(ms));

it.each([true, false])(
  'tells its time, and closes itself once only if it started open (%s)',
  (defaultOpen) => {
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const { rerender } = show(<Reasoning text="Hm" isStreaming defaultOpen={defaultOpen} />);
    if (!defaultOpen) fireEvent.click(header());
    pass(2100);
    rerender(<Reasoning text="Hm" defaultOpen={defaultOpen} />);
    expect([header().textContent, isOpen()]).toEqual(['Thought for 3 seconds', true]);
    pass(1000);
    expect(isOpen()).toBe(!defaultOpen);
    if (defaultOpen) fireEvent.click(header());
    pass(5000);
    expect(isOpen()).toBe(true);
  },
);
