import { ApiKeysScreen } from '@orvelle/ui/screens/api-keys/api-keys-screen.tsx';
import { SettingsChrome } from '../../components/settings/settings-chrome.tsx';

export function DevelopersSettingsScreen() {
  return (
    <SettingsChrome contentClassName="*:max-w-none">
      <ApiKeysScreen chromeNamesSection />
    </SettingsChrome>
  );
}
