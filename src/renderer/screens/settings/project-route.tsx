import { useLocale } from '@orvelle/app-core/i18n/locale-context.ts';
import { ProjectScreen as SharedScreen } from '@orvelle/ui/screens/project/project-screen.tsx';
import { ConnectedFolderCard } from './connected-folder-card.tsx';

export function ProjectScreen() {
  return <SharedScreen locale={useLocale().locale} renderAfterDetails={() => <ConnectedFolderCard />} />;
}
