import { ApiKeysScreen } from '@orvelle/ui/screens/api-keys/api-keys-screen.tsx';
import { SettingsChrome } from '../../components/settings/settings-chrome.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function DevelopersSettingsScreen() {
  return (
    <SettingsChrome contentClassName="*:max-w-none">
      <ApiKeysScreen translator={useAppTranslator()} chromeNamesSection />
    </SettingsChrome>
  );
}
