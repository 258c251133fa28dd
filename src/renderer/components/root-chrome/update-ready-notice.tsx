import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { Download } from 'lucide-react';
import { useEffect } from 'react';
import { toast } from 'sonner';
import { bridge } from '../../lib/bridge.ts';

export const UPDATE_READY_TOAST_ID = 'update-ready';

/** Offers to restart into a downloaded update. Declined, the update is installed at the next quit. */
export function UpdateReadyNotice() {
  const t = useTranslations('app');

  useEffect(() => {
    async function install() {
      const isInstalling = await bridge.installUpdate().catch(() => false);
      if (!isInstalling) toast.error(t('install_failed'), { id: 'update-install-failed' });
    }

    return bridge.onUpdateReady((version) =>
      toast(t('update_available', { version }), {
        id: UPDATE_READY_TOAST_ID,
        icon: <Download />,
        duration: Number.POSITIVE_INFINITY,
        action: { label: t('restart_to_update'), onClick: install },
        cancel: { label: t('update_later'), onClick: () => {} },
      }),
    );
  }, [t]);

  return null;
}
