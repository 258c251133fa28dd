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
        if (isSaved) toast.success(t('file_saved'), { description: path });
        else toast.error(t('file_not_saved'), { description: path });
      }),
    [t],
  );
  return null;
}
