import { isRefused, readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useHostSeam } from '@orvelle/app-core/seams/seams.tsx';
import type { SocialInvite } from '@orvelle/wealth/wire/social.ts';
import { Copy } from 'lucide-react';
import { useState } from 'react';
import { toast } from 'sonner';
import { useWrite } from '../../../hooks/use-write.ts';
import { copyTextToClipboard } from '../../../lib/clipboard.ts';
import { Button } from '../../ui/button.tsx';
import { Input } from '../../ui/input.tsx';
import { useWealthApi } from '../api.ts';
import { InfoControl } from '../figures/info-control.tsx';
import { TitledCard } from '../frame/titled-card.tsx';
import { useSaveFailedToast } from './use-social-desk.ts';

const longDay = (instant: string) =>
  new Date(instant).toLocaleDateString(undefined, { dateStyle: 'long', timeZone: 'UTC' });

/** The service makes a link when it is first read, so nothing is read before the first press of Copy. */
export function InviteCard() {
  const t = useTranslations();
  const { invite } = useWealthApi().wealth.social;
  const { webUrl } = useHostSeam();
  const sayFailed = useSaveFailedToast();
  const write = useWrite();
  const [held, setHeld] = useState<SocialInvite | null>(null);
  const label = t('wealth.social.invite.label');

  const copy = () =>
    write.run(async ({ showError }) => {
      const link = held ?? (await readAnswer(invite.$get()).catch(() => null));
      if (!link) return showError(t('wealth.social.invite.load_failed'));
      setHeld(link);
      if (await copyTextToClipboard(webUrl + link.path)) toast.success(t('wealth.social.invite.copied'));
      else toast.error(t('wealth.social.invite.copy_failed'));
    });

  const replace = () =>
    write.run(async () => {
      try {
        setHeld(await readAnswer(invite.revoke.$post()));
        toast.success(t('wealth.social.invite.revoked'));
      } catch (error) {
        if (isRefused(error)) return void toast.error(t('wealth.social.invite.revoke_failed'));
        // The old link may be dead, although no answer came. The next Copy reads the one that works.
        setHeld(null);
        sayFailed('in-doubt');
      }
    });

  return (
    <TitledCard
      title={label}
      info={<InfoControl label={label}>{t('wealth.social.invite.hint')}</InfoControl>}
      className="gap-3"
    >
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-3">
        {held && (
          <Input
            readOnly
            aria-label={label}
            value={webUrl + held.path}
            onFocus={(event) => event.target.select()}
          />
        )}
        {write.error ? (
          <p role="alert" className="grow basis-40 text-destructive">
            {write.error}
          </p>
        ) : (
          <p className="grow basis-40 text-muted-foreground">
            {held
              ? t('wealth.social.invite.expires', { date: longDay(held.expiresAt) })
              : t('wealth.social.invite.short')}
          </p>
        )}
        <div className="flex flex-wrap gap-2">
          <Button variant="outline" disabled={write.isBusy} focusableWhenDisabled onClick={copy}>
            <Copy aria-hidden />
            {t('wealth.social.invite.copy')}
          </Button>
          {held && (
            <Button variant="outline" disabled={write.isBusy} focusableWhenDisabled onClick={replace}>
              {t('wealth.social.invite.revoke')}
            </Button>
          )}
        </div>
      </div>
    </TitledCard>
  );
}
