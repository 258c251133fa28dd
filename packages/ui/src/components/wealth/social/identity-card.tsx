import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { profileLinkSummary } from '@orvelle/app-core/wealth/social/addresses.ts';
import { config } from '@orvelle/config/app-config.ts';
import { lowerCase } from '@orvelle/i18n/lib/message-key.ts';
import { PROFILE_NAME_PATTERN, SOCIAL_HANDLE_PATTERN } from '@orvelle/wealth/social-handle.ts';
import { PROFILE_VISIBILITIES } from '@orvelle/wealth/vocab/social.ts';
import { useState } from 'react';
import { Button } from '../../ui/button.tsx';
import { Card, CardContent } from '../../ui/card.tsx';
import { SegmentedChoice } from '../../ui/segmented-choice.tsx';
import { Link } from '../navigation.tsx';
import { ChoiceLabel, SwitchLine } from './choice-rows.tsx';
import { LinksDialog } from './links-dialog.tsx';
import { SavedField } from './saved-field.tsx';
import type { Sharing } from './use-sharing.ts';
import { useSocialDesk } from './use-social-desk.ts';

/** Who can open the page, and under which handle, name, photo and links. */
export function IdentityCard({ sharing }: { sharing: Sharing }) {
  const { profile, isSaving, change } = sharing;
  const t = useTranslations();
  const { save } = useSocialDesk();
  const [isEditingLinks, setIsEditingLinks] = useState(false);
  const visibilityLabel = t('wealth.social.profile.visibility_label');
  const visibility = sharing.chosen('visibility', profile.visibility);
  const hint = visibility && t(`wealth.social.profile.visibility_hint.${lowerCase(visibility)}`);

  return (
    <Card className="min-w-0">
      <CardContent className="flex flex-col gap-5">
        <div className="flex flex-col gap-2 pt-1">
          <ChoiceLabel label={visibilityLabel} hint={hint ?? undefined} />
          <SegmentedChoice
            label={visibilityLabel}
            value={visibility}
            options={PROFILE_VISIBILITIES.map((value) => ({
              value,
              label: t(`wealth.social.profile.visibility.${lowerCase(value)}`),
            }))}
            disabled={isSaving}
            onChange={(level) => change({ visibility: level })}
          />
        </div>
        <SavedField
          id="social-handle"
          label={t('wealth.social.profile.handle_label')}
          prefix={t('wealth.social.profile.handle_prefix')}
          stored={profile.handle}
          isValid={(handle) => SOCIAL_HANDLE_PATTERN.test(handle)}
          onSave={(handle) => save({ handle })}
          messages={{
            invalid: t('wealth.social.profile.handle_invalid'),
            reserved: t('wealth.social.profile.handle_reserved'),
            taken: t('wealth.social.profile.handle_taken'),
            saved: t('wealth.social.profile.handle_saved'),
            failed: t('wealth.social.save_failed'),
          }}
        />
        <SavedField
          id="social-profile-name"
          label={t('wealth.social.profile.profile_name_label')}
          aside={
            <Link
              href={config.routes.settings}
              className="focus-ring rounded-xs font-medium text-primary underline-offset-4 hover:underline"
            >
              {t('wealth.social.profile.settings_link')}
            </Link>
          }
          placeholder={t('wealth.social.profile.profile_name_placeholder', { name: profile.accountName })}
          stored={profile.profileName}
          normalise={(typed) => typed.trim()}
          isValid={(name) => name === '' || PROFILE_NAME_PATTERN.test(name)}
          onSave={(profileName) => save({ profileName })}
          messages={{
            invalid: t('wealth.social.profile.profile_name_invalid'),
            reserved: t('wealth.social.profile.profile_name_reserved'),
            failed: t('wealth.social.save_failed'),
          }}
        />
        <div className="mt-1 divide-y border-t">
          <SwitchLine
            label={t('wealth.social.profile.show_photo_label')}
            hint={t('wealth.social.profile.show_photo_hint')}
            checked={sharing.isOn('showPhoto')}
            disabled={isSaving}
            onChange={(showPhoto) => change({ showPhoto })}
          />
          <div className="flex items-center justify-between gap-4 pt-4">
            <div className="min-w-0">
              <p className="font-medium">{t('wealth.social.profile.links_label')}</p>
              <p className="wrap-anywhere text-muted-foreground">
                {profileLinkSummary(profile.links).join(' · ') || t('wealth.social.profile.links_none')}
              </p>
            </div>
            <Button variant="outline" size="sm" onClick={() => setIsEditingLinks(true)}>
              {t('wealth.social.profile.links_edit')}
            </Button>
          </div>
        </div>
      </CardContent>
      {isEditingLinks && (
        <LinksDialog
          stored={profile.links ?? {}}
          onSave={(field, value) => save({ [field]: value })}
          onClose={() => setIsEditingLinks(false)}
        />
      )}
    </Card>
  );
}
