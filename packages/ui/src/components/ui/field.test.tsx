import { cleanup, render, screen } from '@testing-library/react';
import { afterEach, expect, it } from 'vitest';
import { FieldError } from './field.tsx';

afterEach(cleanup);

it.each([
  { errors: [], text: undefined, items: 0 },
  { errors: [undefined, '', {}], text: undefined, items: 0 },
  { errors: ['Too short', { message: 'Too short' }], text: 'Too short', items: 0 },
  { errors: ['One. ', null, { message: 'Two.' }, 'One. '], text: 'One. Two.', items: 2 },
  { errors: ['Too short'], children: 'Try again', text: 'Try again', items: 0 },
])('FieldError says each of $errors once', ({ text, items, ...props }) => {
  render(<FieldError {...props} />);
  expect(screen.queryByRole('alert')?.textContent).toBe(text);
  expect(screen.queryAllByRole('listitem')).toHaveLength(items);
});
