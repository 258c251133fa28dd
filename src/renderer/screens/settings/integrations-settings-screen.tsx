import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { IntegrationsScreen } from '@orvelle/ui/screens/integrations/integrations-screen.tsx';
import { SettingsChrome } from '../../components/settings/settings-chrome.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';
import { useRepeatedLinkKey } from '../../hooks/use-deep-link.ts';

export function IntegrationsSettingsScreen() {
  return (
    <SettingsChrome>
      <IntegrationsScreen
        key={useRepeatedLinkKey()}
        translator={useAppTranslator()}
        locale={useLocale().locale}
        surface="desktop"
      />
    </SettingsChrome>
  );
}
