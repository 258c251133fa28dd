import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it } from 'vitest';
import { createTestHost } from '../test-host.tsx';
import { ChangeChip } from './change-chip.tsx';

afterEach(cleanup);

it.each([
  [undefined, 'Includes what you added, removed or corrected'],
  ['Since the first value', 'Since the first value'],
])('explains itself to the keyboard: %s', async (explanation, text) => {
  const change = { text: '+5.3%', tone: 'positive', absolute: false } as const;
  render(<ChangeChip change={change} explanation={explanation} />, { wrapper: createTestHost().wrapper });
  await userEvent.tab();
  await screen.findByText(text);
});

it('is plain text without an explanation, and draws no trend for no change', () => {
  const change = { text: '0.0%', tone: 'neutral', absolute: false } as const;
  const { container } = render(<ChangeChip change={change} explanation={null} />, {
    wrapper: createTestHost().wrapper,
  });
  screen.getByText('0.0%');
  expect(container.querySelector('button, svg')).toBeNull();
});
