import { Download } from 'lucide-react';
import { toast } from 'sonner';
import { useWrite } from '../../../hooks/use-write.ts';
import { saveFile } from '../../../lib/save-file.ts';
import { Button } from '../../ui/button.tsx';
import { useWealthApi } from '../api.ts';
import { useTranslations } from '../i18n.ts';
import { OneLineCard } from './one-line-card.tsx';

const FORMATS = ['json', 'csv'] as const;

/** The name in a `content-disposition` header; its encoded form wins. */
function fileNameIn(disposition: string | null): string | undefined {
  const encoded = disposition?.match(/filename\*=utf-8''([^;\s]+)/i)?.[1];
  if (encoded) return decodeURIComponent(encoded);
  const [, quoted, bare] = disposition?.match(/filename=(?:"([^"]+)"|([^;\s"]+))/i) ?? [];
  return quoted ?? bare;
}

export function ExportCard() {
  const t = useTranslations();
  const api = useWealthApi();
  const press = useWrite({ concurrent: true });

  async function download(format: (typeof FORMATS)[number]) {
    const response = await api.wealth.export.$get({ query: { format } });
    if (!response.ok) throw new Error(`The export answered ${response.status}`);
    const { headers } = response;
    const name = fileNameIn(headers.get('content-disposition')) ?? `export.${format}`;
    saveFile(name, await response.text(), headers.get('content-type') ?? 'text/plain');
  }

  return (
    <OneLineCard title={t('wealth.settings.export_title')}>
      {FORMATS.map((format) => (
        <Button
          key={format}
          variant="outline"
          size="sm"
          loading={press.busyKinds.includes(format)}
          focusableWhenDisabled
          onClick={() =>
            press
              .run(() => download(format), format)
              .catch(() => toast.error(t('wealth.banks.action_failed')))
          }
        >
          {!press.busyKinds.includes(format) && <Download aria-hidden />}
          {t(`wealth.settings.export_${format}`)}
        </Button>
      ))}
    </OneLineCard>
  );
}
