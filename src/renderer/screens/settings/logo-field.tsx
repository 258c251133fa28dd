import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { ImageUploadField, imageUploadLabels } from '@orvelle/ui/components/app/image-upload-field.tsx';
import type { LogoFieldProps } from '@orvelle/ui/screens/organization/org-details-card.tsx';
import { getInitials } from '@orvelle/utils/helpers/initials.ts';

export function LogoField({ name, ...field }: LogoFieldProps) {
  const t = useTranslations('common');
  const labels = imageUploadLabels((key, values) =>
    key === 'label' || key === 'url_hint' || key === 'url_placeholder'
      ? t(`logo.${key}`)
      : t(`image_upload.${key}`, values),
  );
  return (
    <ImageUploadField
      {...field}
      folder="logos"
      shape="square"
      labels={labels}
      alt={name}
      fallback={getInitials(name)}
    />
  );
}
