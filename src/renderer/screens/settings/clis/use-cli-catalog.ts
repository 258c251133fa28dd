import { onProvidersChanged } from '@orvelle/app-core/chat/prefs/page-chat-prefs.ts';
import { readAgain } from '@orvelle/app-core/query/read-again.ts';
import { useRead } from '@orvelle/app-core/query/use-read.ts';
import { useQueryClient } from '@tanstack/react-query';
import { useEffect, useState } from 'react';
import type { LocalDriveClient } from '../../../lib/agents/local-drive-client.ts';

const KEY = ['cli-catalog'];

/** The CLIs as the runtime finds them now. A listing that fails leaves the last one standing. */
export function useCliCatalog(client: LocalDriveClient, reloadSignal = 0) {
  const queryClient = useQueryClient();
  const { data, hasLoadedOnce, isLoading, refresh } = useRead({
    key: KEY,
    args: [reloadSignal],
    read: () => client.catalog(),
    holdsOver: true,
    gcTime: 0,
    retry: false,
  });
  useEffect(() => onProvidersChanged(() => void readAgain(queryClient, { queryKey: KEY })), [queryClient]);
  const [installing, setInstalling] = useState<{ toolId: string; progress?: string } | null>(null);

  return {
    entries: data ?? [],
    loaded: hasLoadedOnce,
    refreshing: isLoading,
    reload: refresh,
    installing,
    async install(toolId: string) {
      setInstalling({ toolId });
      try {
        return await client.installTool(toolId, (progress) => setInstalling({ toolId, progress }));
      } finally {
        // Else the card would offer "Install" again for as long as the listing takes. It ends for a screen that was
        // opened anew meanwhile too.
        await readAgain(queryClient, { queryKey: KEY });
        setInstalling(null);
      }
    },
  };
}
