import { Search } from 'lucide-react';
import type { Ref } from 'react';
import { InputGroup, InputGroupAddon, InputGroupInput } from './input-group.tsx';

interface SearchFieldProps {
  label: string;
  /** The label when left out. */
  placeholder?: string;
  value: string;
  onChange(text: string): void;
  ref?: Ref<HTMLInputElement>;
  'data-testid'?: string;
}

/** A field that filters the list below it. */
export function SearchField({ label, placeholder = label, value, onChange, ...input }: SearchFieldProps) {
  return (
    <InputGroup variant="toolbar">
      <InputGroupAddon>
        <Search aria-hidden />
      </InputGroupAddon>
      <InputGroupInput
        {...input}
        role="searchbox"
        aria-label={label}
        placeholder={placeholder}
        autoComplete="off"
        spellCheck={false}
        className="text-ellipsis"
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </InputGroup>
  );
}
