import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { ScreenSession } from '@orvelle/app-core/seams/auth-seam.ts';
import { findCountry } from '@orvelle/utils/constants/countries.ts';
import { useState } from 'react';
import { toast } from 'sonner';
import { useWrite } from '../../hooks/use-write.ts';
import { runMutation } from '../../lib/run-mutation.ts';
import { useProfileWrites } from './use-profile-writes.ts';

export type ProfileUser = NonNullable<ScreenSession['user']>;

export interface ProfileSession {
  user: ProfileUser;
  refresh(): Promise<void>;
}

/** A code that the list lacks reads as nothing chosen, not as an option that can't be saved. */
const knownCountryCode = (stored: string | null | undefined) => findCountry(stored)?.code ?? '';

/** Seeded once: every ticked box reads the session again, which must not overwrite what is typed. */
export function useProfileForm({ user, refresh }: ProfileSession) {
  const t = useTranslations('screens.profile');
  const { updateUser } = useProfileWrites(user.id);
  const { run, isBusy, error } = useWrite();
  const [values, setValues] = useState({
    name: user.name ?? '',
    image: user.image ?? '',
    country: knownCountryCode(user.country),
    phone: user.phone ?? '',
  });

  async function send() {
    const image = values.image.trim();
    const error = await updateUser({
      name: values.name.trim(),
      ...(image !== '' && image !== user.image?.trim() && { image }),
      ...(values.country !== '' && { country: values.country }),
      phone: values.phone.trim() || null,
    });
    if (error) return { outcome: 'failed', message: error.message } as const;
    await refresh();
    return { outcome: 'ok' } as const;
  }

  const saveProfile = () =>
    run(async ({ showError }) => {
      if (values.name.trim() === '') return showError(t('toasts.name_required'));
      await runMutation(send, { success: t('toasts.update_success'), failed: t('toasts.update_failed') });
    });

  async function savePhoto(image: string) {
    const error = await updateUser({ image });
    if (error) throw new Error(error.message);
    await refresh();
    toast.success(t('toasts.picture_updated'));
  }

  const edit = (change: Partial<typeof values>) => setValues((current) => ({ ...current, ...change }));
  return { values, edit, nameError: error, isSaving: isBusy, saveProfile, savePhoto };
}
