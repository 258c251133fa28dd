import { ProjectScreen as SharedScreen } from '@orvelle/ui/screens/project/project-screen.tsx';
import { ConnectedFolderCard } from './connected-folder-card.tsx';

export function ProjectScreen() {
  return <SharedScreen renderAfterDetails={() => <ConnectedFolderCard />} />;
}
