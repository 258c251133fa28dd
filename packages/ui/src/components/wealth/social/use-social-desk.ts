import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { createSocialDesk, type SocialDesk } from '@orvelle/app-core/wealth/social/social-desk.ts';
import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query';
import { toast } from 'sonner';
import { useWealthApi } from '../api.ts';

const DESK_KEY = ['social-desk'];

/** The reader's one desk. It lies in the query cache, which is emptied when they leave. */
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

export function useSaveFailedToast() {
  const t = useTranslations();
  return (outcome: 'failed' | 'in-doubt' = 'failed') => {
    if (outcome === 'in-doubt') toast.warning(t('generic.write_in_doubt'));
    else toast.error(t('wealth.social.save_failed'));
  };
}
