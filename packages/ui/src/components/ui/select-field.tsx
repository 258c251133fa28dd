import { type ReactNode, useId } from 'react';
import { Field, FieldDescription, FieldLabel } from './field.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from './select.tsx';

export interface SelectOption<Value extends string> {
  value: Value;
  label: string;
}

interface SelectFieldProps<Value extends string> {
  id?: string;
  label: string;
  /** Stands in the field while its value is none of the options. */
  placeholder?: string;
  hint?: string;
  options: readonly SelectOption<Value>[];
  value: Value | null;
  onChange: (value: Value) => void;
  disabled?: boolean;
  readOnly?: boolean;
  /** The open list, where it is more than the options one below the other. */
  children?: ReactNode;
}

export function SelectField<Value extends string>(props: SelectFieldProps<Value>) {
  const { label, placeholder, hint, options, value, onChange, children } = props;
  const ownId = useId();
  const id = props.id ?? ownId;
  return (
    <Field>
      <FieldLabel htmlFor={id}>{label}</FieldLabel>
      <Select value={value} onValueChange={onChange} disabled={props.disabled} readOnly={props.readOnly}>
        <SelectTrigger id={id} aria-describedby={hint && `${id}-hint`} className="w-full">
          <SelectValue>
            {() => options.find((option) => option.value === value)?.label ?? placeholder}
          </SelectValue>
        </SelectTrigger>
        <SelectContent className="max-h-[min(20rem,var(--available-height))] w-(--anchor-width)">
          {children ?? <SelectOptions options={options} />}
        </SelectContent>
      </Select>
      {hint && <FieldDescription id={`${id}-hint`}>{hint}</FieldDescription>}
    </Field>
  );
}

export function SelectOptions({ options }: { options: readonly SelectOption<string>[] }) {
  return options.map(({ value, label }) => (
    <SelectItem key={value} value={value}>
      <span className="truncate">{label}</span>
    </SelectItem>
  ));
}
