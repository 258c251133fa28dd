import { McpScreen } from '@orvelle/ui/screens/mcp/mcp-screen.tsx';
import { SettingsChrome } from '../../components/settings/settings-chrome.tsx';
import { useAppTranslator } from '../../hooks/use-app-translator.ts';

export function McpSettingsScreen() {
  return (
    <SettingsChrome>
      <McpScreen translator={useAppTranslator()} chromeNamesSection />
    </SettingsChrome>
  );
}
