import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { WEALTH_QUERY_ROOT } from '@orvelle/app-core/wealth/stale-reads.ts';
import type { ChosenType } from '@orvelle/wealth/wire/holding-types.ts';
import { useQuery, useQueryClient } from '@tanstack/react-query';
import { useWealthApi } from '../api.ts';
import { useWorkspace } from '../workspace.ts';

/** The types that this workspace made itself, read once. Without them the catalogue still serves. */
export function useOwnTypes() {
  const api = useWealthApi();
  const queryClient = useQueryClient();
  const queryKey = [WEALTH_QUERY_ROOT, 'types', useWorkspace().key];
  const { data = [], refetch } = useQuery({
    queryKey,
    queryFn: async () => (await readAnswer(api.wealth.types.$get())).types,
    staleTime: 'static',
    gcTime: Number.POSITIVE_INFINITY,
  });

  function remember(type: ChosenType) {
    queryClient.setQueryData<ChosenType[]>(queryKey, (types = []) =>
      types.some(({ slug }) => slug === type.slug) ? types : [type, ...types],
    );
  }

  return { types: data, remember, refetch };
}
