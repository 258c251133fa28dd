import { cleanup, render, screen } from '@testing-library/react';
import userEvent from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { Button, type ButtonProps } from './button.tsx';

afterEach(cleanup);

it.each<[ButtonProps, { clicks: number; first?: string }]>([
  [{}, { clicks: 1, first: undefined }],
  [{ disabled: true }, { clicks: 0, first: undefined }],
  [
    { loading: true, disabled: false },
    { clicks: 0, first: 'spinner' },
  ],
])('with %o keeps its label and answers %o', async (props, { clicks, first }) => {
  const onClick = vi.fn();
  render(
    <Button {...props} onClick={onClick}>
      Record
    </Button>,
  );
  const button = screen.getByRole('button', { name: 'Record' });
  await userEvent.click(button);
  expect(onClick).toHaveBeenCalledTimes(clicks);
  button.focus();
  expect(document.activeElement === button).toBe(!props.disabled);
  expect(button.firstElementChild?.getAttribute('data-slot')).toBe(first);
});

it('submits a form only when told to', async () => {
  const onSubmit = vi.fn((event) => event.preventDefault());
  render(
    <form onSubmit={onSubmit}>
      <Button>Cancel</Button>
      <Button type="submit">Save</Button>
    </form>,
  );
  await userEvent.click(screen.getByText('Cancel'));
  expect(onSubmit).not.toHaveBeenCalled();
  await userEvent.click(screen.getByText('Save'));
  expect(onSubmit).toHaveBeenCalledOnce();
});
