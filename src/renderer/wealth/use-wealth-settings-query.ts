import { WEALTH_QUERY_ROOT } from '@orvelle/app-core/wealth/stale-reads.ts';
import { useWealthApi } from '@orvelle/ui/components/wealth/api.ts';
import { useWorkspace } from '@orvelle/ui/components/wealth/workspace.ts';
import { useQuery } from '@tanstack/react-query';

/** The active workspace's key follows it. */
export const WEALTH_SETTINGS_KEY = [WEALTH_QUERY_ROOT, 'settings'] as const;

export function useWealthSettingsQuery() {
  const api = useWealthApi();
  const { key } = useWorkspace();
  return useQuery({
    queryKey: [...WEALTH_SETTINGS_KEY, key],
    enabled: key !== null,
    async queryFn() {
      const response = await api.wealth.settings.$get();
      if (!response.ok) throw new Error('settings');
      return response.json();
    },
  });
}
