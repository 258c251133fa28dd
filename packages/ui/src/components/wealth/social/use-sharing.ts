import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { needsConsent, type ProfileField } from '@orvelle/app-core/wealth/social/consent.ts';
import type { SocialProfile, SocialProfilePatch } from '@orvelle/wealth/wire/social.ts';
import { useState } from 'react';
import { toast } from 'sonner';
import { useStore } from 'zustand';
import { useWrite } from '../../../hooks/use-write.ts';
import { isRepeatedClick } from '../../../lib/stray-press.ts';
import { useSaveFailedToast, useSocialDesk } from './use-social-desk.ts';

export type Sharing = ReturnType<typeof useSharing>;

/** The sharing choices. What shares more waits for consent, and what shares less is written at once. */
export function useSharing(profile: SocialProfile) {
  const t = useTranslations();
  const desk = useSocialDesk();
  const { writesOnTheirWay, inDoubt } = useStore(desk.store);
  const sayFailed = useSaveFailedToast();
  const [pending, setPending] = useState<SocialProfilePatch | null>(null);
  const write = useWrite({ open: pending !== null, onOpenChange: () => setPending(null) });

  async function change(patch: SocialProfilePatch) {
    // The rest of a double click would turn a switch back on.
    if (isRepeatedClick()) return;
    if (needsConsent(profile, patch, inDoubt)) return setPending(patch);
    const outcome = await desk.saveUnasked(patch, profile);
    if (outcome === 'needs-consent') setPending(patch);
    else if (outcome !== 'saved') sayFailed(outcome === 'in-doubt' ? outcome : 'failed');
    else if (patch.visibility === 'PRIVATE') toast.success(t('wealth.social.profile.private_toast'));
    else if (patch.visibility === 'UNLISTED') toast.success(t('wealth.social.profile.unlisted_toast'));
  }

  const confirm = () =>
    write.run(async ({ close }) => {
      const outcome = pending && (await desk.save(pending));
      if (outcome !== 'saved') sayFailed(outcome === 'in-doubt' ? outcome : 'failed');
      close();
    });

  const isInDoubt = (field: ProfileField) => inDoubt.includes(field);

  return {
    profile,
    isSaving: writesOnTheirWay > 0,
    isAnyInDoubt: inDoubt.length > 0,
    /**
     * The chosen option. There is none while the field's last write is in doubt, so that the one which shares
     * least can always be pressed.
     */
    chosen: <Value>(field: ProfileField, stored: Value) => (isInDoubt(field) ? null : stored),
    /** Whether the switch is on. It is while its last write is in doubt, so that it can be turned off. */
    isOn: (field: 'showPhoto' | 'showCountry') => profile[field] || isInDoubt(field),
    change,
    /** The change that the preview is asking about. */
    pending,
    confirm,
    cancel: () => setPending(null),
  };
}
