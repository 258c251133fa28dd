import type { MutationResult } from '@orvelle/app-core/api/settle-write.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { findCountry } from '@orvelle/utils/constants/countries.ts';
import { SentenceError } from '@orvelle/utils/helpers/error-message.ts';
import { toast } from 'sonner';
import { useStoredFields } from '../../hooks/use-stored-fields.ts';
import { useWrite } from '../../hooks/use-write.ts';
import { type ProfileSession, useProfileWrites } from './use-profile-writes.ts';

/** A stored country that the list lacks counts as none, because it would be an option that can't be saved. */
const knownCountryCode = (stored: string | null | undefined) => findCountry(stored)?.code ?? '';

export function useProfileForm(session: ProfileSession) {
  const { user } = session;
  const t = useTranslations('screens.profile');
  const inDoubtText = useTranslations('generic')('write_in_doubt');
  const { updateUser } = useProfileWrites(session);
  const { run, runMutation, isBusy, error } = useWrite();
  const { values, changes, edit, trim } = useStoredFields({
    name: user.name ?? '',
    image: user.image ?? '',
    country: knownCountryCode(user.country),
    phone: user.phone ?? '',
  });

  async function send(): Promise<MutationResult> {
    trim();
    const { image, phone, ...others } = changes;
    const change = {
      ...others,
      // Emptying the photo's address does not remove the photo.
      ...(image && { image }),
      ...(phone !== undefined && { phone: phone || null }),
    };
    return Object.keys(change).length > 0 ? updateUser(change) : { outcome: 'ok' };
  }

  const saveProfile = () =>
    values.name.trim() === ''
      ? run(({ showError }) => showError(t('toasts.name_required')))
      : runMutation(send, { success: t('toasts.update_success'), failed: t('toasts.update_failed') });

  async function savePhoto(image: string) {
    const result = await updateUser({ image });
    if (result.outcome === 'in-doubt') throw new SentenceError(inDoubtText);
    if (result.outcome !== 'ok') throw new SentenceError(result.message);
    toast.success(t('toasts.picture_updated'));
  }

  return { values, edit, nameError: error, isSaving: isBusy, saveProfile, savePhoto };
}
