import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { useLatestRef } from '@orvelle/app-core/hooks/use-latest-ref.ts';
import type { BankImport } from '@orvelle/wealth/wire/banks.ts';
import { useQuery } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useWealthApi } from '../api.ts';
import { useWorkspace } from '../workspace.ts';

const BANK_IMPORT_POLL_MS = 2000;

/** Follows an import on from where the overview saw it, for as long as it runs. A failed read changes nothing. */
export function useImport(id: string, initial: BankImport, onSettled: () => unknown): BankImport {
  const api = useWealthApi();
  const { data: view } = useQuery({
    // A newer overview starts the poll afresh.
    queryKey: ['bank-import', useWorkspace().key, id, initial],
    queryFn: ({ signal }) =>
      readAnswer(api.wealth.banks.connections[':id'].import.$get({ param: { id } }, { signal })),
    initialData: initial,
    staleTime: 'static',
    gcTime: 0,
    retry: false,
    refetchInterval: ({ state }) => state.data?.status === 'RUNNING' && BANK_IMPORT_POLL_MS,
    refetchIntervalInBackground: true,
  });

  const hasJustSettled = initial.status === 'RUNNING' && view.status !== 'RUNNING';
  const latest = useLatestRef(onSettled);
  useEffect(() => {
    if (hasJustSettled) latest.current();
  }, [hasJustSettled, latest]);

  return view;
}
