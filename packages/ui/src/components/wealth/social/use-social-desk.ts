import type { ApiClient } from '@orvelle/app-core/api/api-routes.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { createSocialDesk, type SocialDesk } from '@orvelle/app-core/wealth/social/social-desk.ts';
import type { SocialProfile } from '@orvelle/wealth/wire/social.ts';
import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { toast } from 'sonner';
import { useWealthApi } from '../api.ts';
import { useWealthScreenKey } from '../loader/wealth-screen.tsx';

const DESK_KEY = ['social-desk'];

/**
 * The desk that takes all writes to the reader's profile. It lies in the query cache, so that every screen
 * finds the same one, and none is left when somebody else signs in: the cache is emptied then.
 */
export function useSocialDesk(): SocialDesk {
  const api = useWealthApi();
  const queryClient = useQueryClient();
  function open() {
    const desk: SocialDesk = createSocialDesk(
      api,
      queryClient,
      () => queryClient.getQueryData(DESK_KEY) === desk,
    );
    return desk;
  }
  return useQuery({ queryKey: DESK_KEY, queryFn: skipToken, initialData: open, gcTime: Infinity }).data!;
}

/**
 * Makes the `load` of a `WealthScreen` that shows the profile, and whose `queryKey` this is. `read` fetches
 * several things, and `isWhole` is false when one of them could not be had.
 */
export function useSocialLoad<Data extends { profile: SocialProfile; isWhole: boolean }>(
  queryKey: readonly string[],
  read: (api: ApiClient) => Promise<Data>,
) {
  const desk = useSocialDesk();
  const queryClient = useQueryClient();
  const key = useWealthScreenKey(queryKey);
  return async () => {
    const data = await desk.load(read);
    if (data.isWhole) return data;
    // A part is missing, so this read has failed: the screen then says so, and reads again. What did come is
    // put into the cache, or the screen would show nothing. That is done only while the cache is empty, because
    // it counts as a success, and would take the screen's note away for a second at each new try.
    queryClient.setQueryData<Data>(key, (held) => (held ? undefined : data));
    throw new Error('A part of the answer is missing');
  };
}

export function useSaveFailedToast() {
  const t = useTranslations();
  return (outcome: 'failed' | 'in-doubt' = 'failed') => {
    if (outcome === 'in-doubt') toast.warning(t('generic.write_in_doubt'));
    else toast.error(t('wealth.social.save_failed'));
  };
}
