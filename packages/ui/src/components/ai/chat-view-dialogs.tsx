import type { ImagePart } from '@orvelle/ai/chat-view-message.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { memo, useState } from 'react';
import { Button } from '../ui/button.tsx';
import { Dialog, DialogContent, DialogFooter, DialogTitle } from '../ui/dialog.tsx';
import { useImageOriginal } from './attachments/use-image-original.ts';
import { LinkCopyButton } from './copy-button.tsx';
import { openInNewWindow } from './open-in-new-window.ts';

/** The last value that was not null. A dialog that is fading out still shows it. */
function useLastShown<Value>(value: Value | null) {
  const [shown, setShown] = useState(value);
  if (value !== null && value !== shown) setShown(value);
  return value ?? shown;
}

interface ChatViewDialogsProps {
  /** The address that the reader is asked to confirm before it opens. */
  linkTarget: string | null;
  setLinkTarget(href: null): void;
  onLinkClick?(href: string): void;
  lightbox: ImagePart | null;
  setLightbox(image: null): void;
}

export const ChatViewDialogs = memo((props: ChatViewDialogsProps) => (
  <>
    <LinkDialog {...props} />
    <Lightbox {...props} />
  </>
));

function LinkDialog({ linkTarget, setLinkTarget, onLinkClick = openInNewWindow }: ChatViewDialogsProps) {
  const t = useTranslations('screens.chat');
  const href = useLastShown(linkTarget) ?? '';
  function open() {
    if (linkTarget !== null) onLinkClick(linkTarget);
    setLinkTarget(null);
  }

  return (
    <Dialog open={linkTarget !== null} onOpenChange={() => setLinkTarget(null)}>
      <DialogContent className="gap-5">
        <DialogTitle>{t('link_open_title')}</DialogTitle>
        <p dir="ltr" title={href} className="squircle exact truncate bg-muted px-3 py-2">
          {href}
        </p>
        <DialogFooter>
          {href !== '' && <LinkCopyButton key={href} target={href} label={t('link_copy')} />}
          <Button size="sm" onClick={open}>
            {t('link_open')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

function Lightbox({ lightbox, setLightbox }: ChatViewDialogsProps) {
  const t = useTranslations('screens.chat');
  const shown = useLastShown(lightbox);
  const original = useImageOriginal(shown?.url ?? null);
  const title = shown?.alt || t('image_view_title');
  return (
    <Dialog open={lightbox !== null} onOpenChange={() => setLightbox(null)}>
      <DialogContent showCloseButton={false} className="w-max max-w-none bg-transparent p-0 shadow-none">
        <DialogTitle className="sr-only">{title}</DialogTitle>
        <img
          src={original ?? shown?.url}
          alt={title}
          className="max-h-[85vh] max-w-[min(92vw,72rem)] self-center bg-white object-contain"
        />
      </DialogContent>
    </Dialog>
  );
}
