import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { linkPrefix } from '@orvelle/app-core/wealth/social/addresses.ts';
import type { ProfileWriteOutcome } from '@orvelle/app-core/wealth/social/social-desk.ts';
import {
  isProfileLinkValid,
  normaliseProfileLink,
  PROFILE_LINK_FIELDS,
  PROFILE_LINK_NETWORKS,
} from '@orvelle/wealth/vocab/profile-links.ts';
import type { ProfileLinkField, ProfileLinks } from '@orvelle/wealth/wire/social.ts';
import { useRef, useState } from 'react';
import { isFieldLeft } from '../../../hooks/use-leaving.ts';
import { Button } from '../../ui/button.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '../../ui/dialog.tsx';
import { SavedField } from './saved-field.tsx';

interface LinksDialogProps {
  stored: ProfileLinks;
  onSave(field: ProfileLinkField, value: string): Promise<ProfileWriteOutcome>;
  onClose(): void;
}

/** Each link is saved by itself, so closing takes nothing back. */
export function LinksDialog({ stored, onSave, onClose }: LinksDialogProps) {
  const t = useTranslations();
  const invalid = t('wealth.social.profile.link_invalid');
  const messages = { invalid, reserved: invalid, taken: invalid, failed: t('wealth.social.save_failed') };
  const popup = useRef<HTMLDivElement>(null);
  const [hasTyped, setHasTyped] = useState(false);
  const isTyping = useRef(false);

  /** Escape in a field only leaves it, which saves it or says what is wrong. Another closes the dialog. */
  function leaveOrClose(_: boolean, { reason }: { reason: string }) {
    if (reason === 'escape-key' && isTyping.current) popup.current?.focus();
    else onClose();
  }

  function noteTyping() {
    isTyping.current = true;
    setHasTyped(true);
  }

  return (
    <Dialog open onOpenChange={leaveOrClose} disablePointerDismissal={hasTyped}>
      <DialogContent
        ref={popup}
        onInput={noteTyping}
        onBlur={(event) => {
          if (isFieldLeft(event)) isTyping.current = false;
        }}
      >
        <DialogHeader>
          <DialogTitle>{t('wealth.social.profile.links_label')}</DialogTitle>
          <DialogDescription>{t('wealth.social.profile.links_short')}</DialogDescription>
        </DialogHeader>
        <div className="flex flex-col gap-5">
          {PROFILE_LINK_NETWORKS.map(({ id, labelKey }) => (
            <SavedField
              key={id}
              id={`social-link-${id}`}
              label={t(labelKey)}
              prefix={linkPrefix(id)}
              placeholder={t(
                `wealth.social.profile.link_${id === 'website' ? 'website' : 'name'}_placeholder`,
              )}
              stored={stored[id] ?? ''}
              normalise={(typed) => normaliseProfileLink(id, typed)}
              isValid={(value) => isProfileLinkValid(id, value)}
              onSave={(value) => onSave(PROFILE_LINK_FIELDS[id], value)}
              messages={messages}
            />
          ))}
        </div>
        <DialogFooter>
          <Button variant="outline" size="sm" onClick={onClose}>
            {t('wealth.social.share.close')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}
