import { IntegrationsScreen } from '@orvelle/ui/screens/integrations/integrations-screen.tsx';
import { SettingsChrome } from '../../components/settings/settings-chrome.tsx';
import { useRepeatedLinkKey } from '../../hooks/use-deep-link.ts';

export function IntegrationsSettingsScreen() {
  return (
    <SettingsChrome>
      <IntegrationsScreen key={useRepeatedLinkKey()} surface="desktop" />
    </SettingsChrome>
  );
}
