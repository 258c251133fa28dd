import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useEffect } from 'react';
import { toast } from 'sonner';
import { nativeApi } from '../../lib/native-api.ts';

/** Says where a file has gone that this page has made, such as an export. Nobody was asked for its place. */
export function FileDownloadNotice() {
  const t = useTranslations('app');
  useEffect(
    () =>
      nativeApi.events.onFileDownload(({ path, isSaved }) => {
        // At the bottom right it would cover the button beside, which saves the same in another format.
        const options = { description: path, position: 'top-center' } as const;
        if (isSaved) toast.success(t('file_saved'), options);
        else toast.error(t('file_not_saved'), options);
      }),
    [t],
  );
  return null;
}
