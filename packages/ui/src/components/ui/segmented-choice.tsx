import type { ReactNode } from 'react';
import { cx } from '../../lib/cx.ts';
import { SEGMENT, SEGMENT_TRACK, segmentTone } from './segment-look.ts';

export interface SegmentedOption<Value extends string> {
  value: Value;
  label: ReactNode;
  badge?: ReactNode;
}

const sizes = {
  default: { row: 'flex w-full', option: 'min-h-8 flex-1 px-3 text-sm' },
  /** As wide as its options, for a toolbar. */
  sm: { row: 'inline-flex', option: 'min-h-7 min-w-8 px-2.5 text-xs' },
};

interface SegmentedChoiceProps<Value extends string> {
  /** The accessible name; the visible label stands beside the control. */
  label: string;
  /** Null while the question is unanswered. */
  value: Value | null;
  options: readonly SegmentedOption<Value>[];
  onChange: (value: Value) => void;
  disabled?: boolean;
  size?: keyof typeof sizes;
  className?: string;
}

/** Each option is a tab stop of its own: arrow keys would write a stored setting at every step. */
export function SegmentedChoice<Value extends string>({
  label,
  value,
  options,
  onChange,
  disabled,
  size = 'default',
  className,
}: SegmentedChoiceProps<Value>) {
  return (
    <div
      role="radiogroup"
      aria-label={label}
      data-slot="segmented-choice"
      className={cx(SEGMENT_TRACK, 'flex-wrap', sizes[size].row, className)}
    >
      {options.map((option) => {
        const isChosen = option.value === value;
        return (
          // biome-ignore lint/a11y/useSemanticElements: native radios share one tab stop
          <button
            key={option.value}
            type="button"
            role="radio"
            aria-checked={isChosen}
            disabled={disabled}
            onClick={isChosen ? undefined : () => onChange(option.value)}
            className={cx(
              SEGMENT,
              'disabled:cursor-not-allowed disabled:opacity-50',
              sizes[size].option,
              segmentTone(isChosen),
            )}
          >
            {option.label}
            {option.badge != null && (
              <span className="rounded-full bg-primary/10 px-1.5 text-xs text-primary">{option.badge}</span>
            )}
          </button>
        );
      })}
    </div>
  );
}
