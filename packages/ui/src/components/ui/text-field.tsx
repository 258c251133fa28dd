import { type ComponentProps, type ReactNode, useId } from 'react';
import { Field, FieldDescription, FieldError, FieldLabel } from './field.tsx';
import { InputGroup, InputGroupAddon, InputGroupInput } from './input-group.tsx';

interface TextFieldProps extends Omit<ComponentProps<typeof InputGroupInput>, 'onChange'> {
  label: string;
  value: string;
  onChange: (text: string) => void;
  /** Stands inside the field, such as a currency code or "%". */
  unit?: string;
  hint?: ReactNode;
  error?: string | null;
}

/** Screen readers read the unit, the hint and the error along with the field. Children follow the hint. */
export function TextField({ label, unit, hint, error, onChange, children, ...input }: TextFieldProps) {
  const ownId = useId();
  const id = input.id ?? ownId;
  const describedBy = [unit && `${id}-unit`, hint && `${id}-hint`, error && `${id}-error`]
    .filter(Boolean)
    .join(' ');
  return (
    <Field>
      <FieldLabel htmlFor={id}>{label}</FieldLabel>
      <InputGroup>
        <InputGroupInput
          id={id}
          autoComplete="off"
          aria-describedby={describedBy || undefined}
          aria-invalid={error ? true : undefined}
          onChange={(event) => onChange(event.target.value)}
          {...input}
        />
        {unit && (
          <InputGroupAddon id={`${id}-unit`} align="inline-end">
            {unit}
          </InputGroupAddon>
        )}
      </InputGroup>
      {hint && <FieldDescription id={`${id}-hint`}>{hint}</FieldDescription>}
      <FieldError id={`${id}-error`}>{error}</FieldError>
      {children}
    </Field>
  );
}

export function FigureField(props: TextFieldProps) {
  return <TextField inputMode="decimal" spellCheck={false} className="figures" {...props} />;
}
