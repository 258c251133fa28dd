import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it } from 'vitest';
import { InputGroup, InputGroupAddon, InputGroupButton, InputGroupInput } from './input-group.tsx';

afterEach(cleanup);

it('sends a click on an addon to the input, unless it was meant for a button', async () => {
  render(
    <InputGroup>
      <InputGroupInput aria-label="Amount" />
      <InputGroupAddon align="inline-end">
        <span>EUR</span>
        <InputGroupButton>
          <span>Clear</span>
        </InputGroupButton>
      </InputGroupAddon>
    </InputGroup>,
  );
  await userEvent.click(screen.getByText('EUR'));
  expect(document.activeElement).toBe(screen.getByRole('textbox', { name: 'Amount' }));
  await userEvent.click(screen.getByText('Clear'));
  expect(document.activeElement).toBe(screen.getByRole('button', { name: 'Clear' }));
});
