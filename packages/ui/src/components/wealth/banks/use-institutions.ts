import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { useRead } from '@orvelle/app-core/query/use-read.ts';
import { useWealthApi } from '../api.ts';
import { useWorkspace } from '../workspace.ts';

/** The banks of one country. They are no part of the books, and are read afresh each time they are shown. */
export function useInstitutions(country: string | null) {
  const api = useWealthApi();
  const { data, error, isLoading, refresh } = useRead({
    key: ['bank-institutions', useWorkspace().key, country],
    read:
      country === null
        ? null
        : (options) => readAnswer(api.wealth.banks.institutions.$get({ query: { country } }, options)),
    gcTime: 0,
    retry: false,
  });
  return {
    institutions: country === null ? [] : (data?.institutions ?? null),
    failed: error !== null && !isLoading,
    retry: refresh,
  };
}
