import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useIdentitySeam } from '@orvelle/app-core/seams/seams.tsx';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { useSupportLauncherClearance } from '@orvelle/ui/lib/support-launcher-clearance.ts';
import { MessageCircleQuestionMark } from 'lucide-react';
import { supportProvider } from '../../support/available.ts';
import { openSupportChat } from './open-support-chat.ts';

/** The gap to the corner, the button, and a gap above it. */
const LAUNCHER_CLEARANCE = 16 + 48 + 8;

export function SupportLauncher() {
  const t = useTranslations('app');
  const user = useIdentitySeam().useUser();
  const provider = supportProvider(false);
  useSupportLauncherClearance(provider ? LAUNCHER_CLEARANCE : 0);
  if (!provider) return null;

  return (
    <Button
      size="icon"
      aria-label={t('support_chat')}
      title={t('support_chat')}
      className="fixed right-[calc(16px+var(--support-widget-offset,0px))] bottom-[16px] z-45 size-[48px] rounded-full"
      onClick={() => openSupportChat(user, { isSigned: provider === 'chatwoot' }).catch(() => {})}
    >
      <MessageCircleQuestionMark className="size-5" />
    </Button>
  );
}
