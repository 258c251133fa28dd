import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { KeyIn } from '@orvelle/i18n/lib/message-key.ts';
import { useEffect } from 'react';
import { toast } from 'sonner';

/** Shows one toast each time a read fails with nothing to show. */
export function useLoadFailedToast(isFailed: boolean, key: KeyIn<'screens.admin'> = 'toasts.load_failed') {
  const text = useTranslations('screens.admin')(key);
  useEffect(() => {
    if (isFailed) toast.error(text, { id: `admin-${key.replaceAll('.', '-')}` });
  }, [isFailed, key, text]);
}
