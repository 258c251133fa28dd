import { cleanup, render, screen } from '@testing-library/react';
import { userEvent } from '@testing-library/user-event';
import { afterEach, expect, it, vi } from 'vitest';
import { SegmentedChoice } from './segmented-choice.tsx';

afterEach(cleanup);

const options = [
  { value: 'yes', label: 'Yes' },
  { value: 'no', label: 'No', badge: 0 },
];

it.each([
  { value: 'yes', disabled: false, reported: ['no'] },
  { value: null, disabled: false, reported: ['yes', 'no'] },
  { value: 'yes', disabled: true, reported: [] },
])(
  'at $value, disabled $disabled, pressing every option reports $reported',
  async ({ reported, ...props }) => {
    const onChange = vi.fn();
    render(<SegmentedChoice label="Reinvest" options={options} onChange={onChange} {...props} />);
    await userEvent.keyboard('{Tab}{Enter}{Tab} ');

    expect(onChange.mock.calls.flat()).toEqual(reported);
    expect(screen.queryAllByRole('radio', { checked: true })).toHaveLength(props.value ? 1 : 0);
    expect(screen.getByRole('radio', { name: /No\s*0/ })).toBeTruthy();
  },
);
