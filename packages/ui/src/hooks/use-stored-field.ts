import { useState } from 'react';

/** A field of a page's form. It starts from what is stored, and takes that again only when it has changed. */
export function useStoredField<Value>(stored: Value) {
  const [value, setValue] = useState(stored);
  const [seen, setSeen] = useState(stored);
  if (stored !== seen) {
    setSeen(stored);
    setValue(stored);
  }
  return [value, setValue] as const;
}
