import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { SelectField } from './select-field.tsx';

afterEach(cleanup);

const option = (value: string) => ({ value, label: `As ${value}` });
const roles = ['viewer', 'editor', 'owner'].map(option);

function mount(onChange: (value: string) => void) {
  const field = (options: typeof roles) => (
    <SelectField label="Role" options={options} value="viewer" onChange={onChange} />
  );
  const { rerender } = render(field(roles));
  return { offer: (options: typeof roles) => rerender(field(options)) };
}

const trigger = () => screen.getByRole('combobox', { name: 'Role' });
const editor = () => screen.findByRole('option', { name: 'As editor' });

async function press(keys: string) {
  await userEvent.pointer({ keys, target: trigger() });
  await userEvent.pointer({ keys, target: await editor() });
}

it.each<{ by: string; act: () => Promise<unknown>; chosen: string[] }>([
  { by: 'a letter at the closed select', act: () => userEvent.keyboard('{Tab}As e'), chosen: [] },
  { by: 'the option in force', act: () => userEvent.keyboard('{Tab}{Enter}{Enter}'), chosen: [] },
  { by: 'the keys', act: () => userEvent.keyboard('{Tab}{Enter}{ArrowDown}{Enter}'), chosen: ['editor'] },
  {
    by: 'letters in the open list',
    act: () => userEvent.keyboard('{Tab}{Enter}As e{Enter}'),
    chosen: ['editor'],
  },
  { by: 'the mouse', act: () => press('[MouseLeft]'), chosen: ['editor'] },
  { by: 'a finger', act: () => press('[TouchA]'), chosen: ['editor'] },
])('$by: $chosen', async ({ act, chosen }) => {
  const onChange = vi.fn();
  mount(onChange);
  await act();
  expect(onChange.mock.calls.flat()).toEqual(chosen);
});

it('keeps a value whose option leaves the list, and takes the next pick', async () => {
  const onChange = vi.fn();
  const { offer } = mount(onChange);
  await userEvent.click(trigger());
  await editor();
  offer(roles.slice(1));
  offer([option('guest'), ...roles.slice(1)]);
  expect(onChange).not.toHaveBeenCalled();

  await userEvent.click(await editor());
  expect(onChange.mock.calls).toEqual([['editor']]);
});
