import { isDocumentMediaType } from '@orvelle/app-core/chat/attachments/attachment-kinds.ts';
import type { TurnAttachments } from '@orvelle/app-core/chat/attachments/stage-attachments.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { DocumentChip, MessageAttachment } from './attachment-chips.tsx';

interface StagedRowProps {
  staged: TurnAttachments;
  onRemove(list: keyof TurnAttachments, id: string): void;
}

export function StagedRow({ staged: { images, documents, texts }, onRemove }: StagedRowProps) {
  const t = useTranslations('screens.chat');
  return (
    <div data-slot="staged-attachments" className="flex flex-wrap items-end gap-2 p-2">
      {images.map(({ id, image, filename }) => (
        <MessageAttachment
          key={id}
          data={{ mediaType: image.mediaType, url: image.thumbnailDataUrl, filename }}
          onRemove={() => onRemove('images', id)}
        />
      ))}
      {documents.map(({ id, document: { name, byteSize } }) => (
        <DocumentChip key={id} name={name} byteSize={byteSize} onRemove={() => onRemove('documents', id)} />
      ))}
      {texts.map(({ id, file: { name, byteSize } }) => (
        <DocumentChip key={id} name={name} byteSize={byteSize} onRemove={() => onRemove('texts', id)} />
      ))}
      {documents.some(({ document }) => isDocumentMediaType(document.mediaType)) && (
        <p className="w-full px-2 text-xs text-muted-foreground">{t('pdf_caveat')}</p>
      )}
    </div>
  );
}
