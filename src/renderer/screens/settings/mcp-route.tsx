import { McpScreen } from '@orvelle/ui/screens/mcp/mcp-screen.tsx';
import { SettingsChrome } from '../../components/settings/settings-chrome.tsx';

export function McpSettingsScreen() {
  return (
    <SettingsChrome>
      <McpScreen chromeNamesSection />
    </SettingsChrome>
  );
}
