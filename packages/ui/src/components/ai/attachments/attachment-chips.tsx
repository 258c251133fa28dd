import type { FilePart } from '@orvelle/ai/streamed-message.ts';
import { formatAttachmentSize } from '@orvelle/app-core/chat/attachments/attachment-limits.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { FileText, Paperclip, X } from 'lucide-react';
import { cx } from '../../../lib/cx.ts';
import { Button } from '../../ui/button.tsx';

function RemoveButton({ name, onRemove, className }: { name: string; onRemove(): void; className?: string }) {
  const t = useTranslations('screens.chat');
  return (
    <Button
      variant="ghost"
      size="icon-sm"
      aria-label={t('attach_remove')}
      aria-description={name}
      onClick={onRemove}
      className={cx('hover-action size-5 rounded-full bg-muted [corner-shape:round]', className)}
    >
      <X className="size-3" />
    </Button>
  );
}

/** It opens nothing: of a document, a transcript keeps only the name and the size. */
export function DocumentChip(props: { name: string; byteSize: number; onRemove?(): void }) {
  const t = useTranslations('ai.attachments');
  const name = props.name || t('unnamed_document');
  return (
    <div className="hover-actions squircle flex max-w-[min(16rem,100%)] items-center gap-2.5 border bg-card p-2">
      <span className="icons grid size-8 shrink-0 place-items-center rounded-md bg-accent text-primary">
        <FileText aria-hidden />
      </span>
      <span className="grid min-w-0 pr-1">
        <span title={name} className="truncate text-sm/4.5 font-medium">
          {name}
        </span>
        <span className="figures text-xs text-muted-foreground">{formatAttachmentSize(props.byteSize)}</span>
      </span>
      {props.onRemove && <RemoveButton name={name} onRemove={props.onRemove} className="-ml-1" />}
    </div>
  );
}

interface MessageAttachmentProps {
  data: Omit<FilePart, 'type'>;
  onOpen?(): void;
  /** The name of the button that opens a picture, in place of the file's. */
  openLabel?: string;
  onRemove?(): void;
}

/** A picture stands on white, since the dark text of a transparent one would vanish in the dark theme. */
export function MessageAttachment({
  data: { mediaType, url, filename },
  onOpen,
  openLabel,
  onRemove,
}: MessageAttachmentProps) {
  const t = useTranslations('screens.chat');
  const name = filename || t('attachment');
  const picture = mediaType.startsWith('image/') && url !== '' && (
    <img
      src={url}
      alt={filename || t('attachment_alt')}
      draggable={false}
      className="squircle h-20 max-w-44 min-w-14 border bg-white object-cover"
    />
  );
  return (
    <div className="hover-actions relative shrink-0">
      {picture && onOpen ? (
        <button
          type="button"
          aria-label={openLabel ?? (filename || t('image_view_title'))}
          onClick={onOpen}
          className="squircle block cursor-zoom-in"
        >
          {picture}
        </button>
      ) : (
        picture || (
          <span
            role="img"
            aria-label={name}
            title={name}
            className="squircle icons grid size-20 place-items-center border bg-muted text-muted-foreground"
          >
            <Paperclip />
          </span>
        )
      )}
      {onRemove && <RemoveButton name={name} onRemove={onRemove} className="absolute top-1 right-1" />}
    </div>
  );
}
