import { isDocumentMediaType } from '@orvelle/app-core/chat/attachments/attachment-kinds.ts';
import { attachmentRejectText } from '@orvelle/app-core/chat/attachments/attachment-limits.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { DocumentChip, MessageAttachment } from './attachment-chips.tsx';
import type { ChatAttachments } from './use-chat-attachments.ts';

interface StagedRowProps {
  attachments: ChatAttachments;
  onDidRemove(): void;
}

export function StagedRow({ attachments, onDidRemove }: StagedRowProps) {
  const t = useTranslations('screens.chat');
  const { images, documents, texts, removeImage, removeDocument, removeText } = attachments;
  const removing = (remove: (id: string) => void, id: string) => () => {
    remove(id);
    onDidRemove();
  };
  return (
    <div data-slot="staged-attachments" className="flex flex-wrap items-end gap-2 p-2">
      {images.map(({ id, image, filename }) => (
        <MessageAttachment
          key={id}
          data={{ mediaType: image.mediaType, url: image.thumbnailDataUrl, filename }}
          onRemove={removing(removeImage, id)}
        />
      ))}
      {documents.map(({ id, document: { name, byteSize } }) => (
        <DocumentChip key={id} name={name} byteSize={byteSize} onRemove={removing(removeDocument, id)} />
      ))}
      {texts.map(({ id, file: { name, byteSize } }) => (
        <DocumentChip key={id} name={name} byteSize={byteSize} onRemove={removing(removeText, id)} />
      ))}
      {documents.some(({ document }) => isDocumentMediaType(document.mediaType)) && (
        <p className="w-full px-2 text-xs text-muted-foreground">{t('pdf_caveat')}</p>
      )}
      {attachments.refusals.map((reason) => (
        <p key={reason} role="status" className="w-full px-2 text-xs text-destructive">
          {attachmentRejectText(reason, t, attachments.capability)}
        </p>
      ))}
    </div>
  );
}
