import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { IntegrationsScreen } from '@orvelle/ui/screens/integrations/integrations-screen.tsx';
import { SettingsChrome } from '../../components/settings/settings-chrome.tsx';
import { useRepeatedLinkKey } from '../../hooks/use-deep-link.ts';

export function IntegrationsSettingsScreen() {
  return (
    <SettingsChrome>
      <IntegrationsScreen key={useRepeatedLinkKey()} locale={useLocale().locale} surface="desktop" />
    </SettingsChrome>
  );
}
