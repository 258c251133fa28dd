import { cx } from '../../../lib/cx.ts';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '../../ui/select.tsx';

const ANY = '__any';

interface FilterSelectProps {
  label: string;
  anyLabel: string;
  options: readonly { value: string; label: string; isIndented?: boolean }[];
  /** Null for any. One that is not among the options reads as any, too. */
  value: string | null;
  onChange(value: string | null): void;
  testId: string;
  className?: string;
}

export function FilterSelect({ label, anyLabel, options, value, onChange, testId, className }: FilterSelectProps) {
  return (
    <Select
      value={value ?? ANY}
      onValueChange={(picked, { reason }) => {
        // The select also reports when its value has left the options, which is no choice of the reader's.
        if (typeof picked === 'string' && reason !== 'none') onChange(picked === ANY ? null : picked);
      }}
    >
      <SelectTrigger size="sm" aria-label={label} data-testid={testId} className={cx('w-40', className)}>
        <SelectValue>{options.find((option) => option.value === value)?.label ?? anyLabel}</SelectValue>
      </SelectTrigger>
      <SelectContent align="end">
        <SelectItem value={ANY}>{anyLabel}</SelectItem>
        {options.map((option) => (
          <SelectItem key={option.value} value={option.value} className={cx(option.isIndented && 'pl-6')}>
            {option.label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
