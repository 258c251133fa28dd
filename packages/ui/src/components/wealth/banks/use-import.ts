import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { refreshWealthReads } from '@orvelle/app-core/wealth/stale-reads.ts';
import type { BankImport } from '@orvelle/wealth/wire/banks.ts';
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useEffect } from 'react';
import { useWealthApi } from '../api.ts';
import { useWorkspace } from '../workspace.ts';

const BANK_IMPORT_POLL_MS = 2000;

/**
 * Follows an import on from where the overview saw it, for as long as it runs, and then has the books read
 * again. A failed read changes nothing.
 */
export function useImport(id: string, initial: BankImport): BankImport {
  const api = useWealthApi();
  const queryClient = useQueryClient();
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
  useEffect(() => {
    if (hasJustSettled) void refreshWealthReads(queryClient);
  }, [hasJustSettled, queryClient]);

  return view;
}
