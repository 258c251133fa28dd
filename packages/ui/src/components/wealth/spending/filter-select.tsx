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

export function FilterSelect({
  label,
  anyLabel,
  options,
  value,
  onChange,
  testId,
  className,
}: FilterSelectProps) {
  const chosen = options.find((option) => option.value === value);
  return (
    <Select value={chosen?.value ?? ANY} onValueChange={(picked) => onChange(picked === ANY ? null : picked)}>
      <SelectTrigger size="sm" aria-label={label} data-testid={testId} className={cx('w-40', className)}>
        <SelectValue>{chosen?.label ?? anyLabel}</SelectValue>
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
