import { useApiBaseUrl } from '@orvelle/app-core/api/use-api-client.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useHostSeam } from '@orvelle/app-core/seams/seams.tsx';
import { config } from '@orvelle/config/app-config.ts';
import { mcpServerName } from '@orvelle/utils/mcp-connect.ts';
import { toast } from 'sonner';
import { PageHeader } from '../../components/ui/page.tsx';
import { copyTextToClipboard } from '../../lib/clipboard.ts';
import { ChatAppSteps } from './chat-app-steps.tsx';
import { McpConnectPanel } from './mcp-connect-panel.tsx';

export function McpScreen({ chromeNamesSection }: { chromeNamesSection?: boolean }) {
  const t = useTranslations('screens.mcp');
  const { chromeDrawsTitle } = useHostSeam();

  async function copy(text: string) {
    if (await copyTextToClipboard(text)) toast.success(t('toasts.copied'));
    else toast.error(t('toasts.copy_failed'));
  }

  return (
    <>
      {!chromeDrawsTitle && !chromeNamesSection && <PageHeader title={t('title')} />}
      <ChatAppSteps />
      <McpConnectPanel
        url={`${useApiBaseUrl()}/mcp`}
        name={mcpServerName(config.siteName)}
        onCopy={copy}
        labels={{
          urlLabel: t('url_label'),
          copy: t('copy'),
          copied: t('copied'),
          authTitle: t('auth_title'),
          authDescription: t('auth_description'),
          addTitle: t('add_title'),
          addToCursor: t('add_to_cursor'),
        }}
      />
    </>
  );
}
