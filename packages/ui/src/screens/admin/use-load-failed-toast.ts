import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useEffect } from 'react';
import { toast } from 'sonner';

/** Says it once, each time a read fails with nothing to show. */
export function useLoadFailedToast(isFailed: boolean) {
  const text = useTranslations('screens.admin')('toasts.load_failed');
  useEffect(() => {
    if (isFailed) toast.error(text, { id: 'admin-load-failed' });
  }, [isFailed, text]);
}
