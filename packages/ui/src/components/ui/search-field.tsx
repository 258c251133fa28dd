import { Search } from 'lucide-react';
import type { Ref } from 'react';
import { InputGroup, InputGroupAddon, InputGroupInput } from './input-group.tsx';

interface SearchFieldProps {
  /** Its name and its placeholder. */
  label: string;
  value: string;
  onChange(text: string): void;
  ref?: Ref<HTMLInputElement>;
  'data-testid'?: string;
}

/** Narrows the list below it. */
export function SearchField({ label, value, onChange, ...input }: SearchFieldProps) {
  return (
    <InputGroup variant="toolbar">
      <InputGroupAddon>
        <Search aria-hidden />
      </InputGroupAddon>
      <InputGroupInput
        {...input}
        role="searchbox"
        aria-label={label}
        placeholder={label}
        autoComplete="off"
        spellCheck={false}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </InputGroup>
  );
}
