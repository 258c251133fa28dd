import { useState } from 'react';
import { useDebounced } from '../hooks/use-debounced.ts';
import type { TableView } from './use-table-view.ts';

const PAUSE_MS = 300;

export type TableSearch<Field extends string> = ReturnType<typeof useTableSearch<Field>>;

/** The first page shows from the first key on. The service is asked once the typing pauses. */
export function useTableSearch<Field extends string>(firstField: Field, { fromFirstPage }: TableView) {
  const [text, setText] = useState('');
  const [field, setField] = useState(firstField);
  const search = useDebounced(text, PAUSE_MS);
  return {
    text,
    field,
    setText: fromFirstPage(setText),
    setField: fromFirstPage<Field>(setField),
    query: search ? { search, searchField: field } : {},
  };
}
