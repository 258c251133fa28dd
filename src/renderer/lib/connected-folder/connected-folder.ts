import { basename } from '@orvelle/utils/helpers/text.ts';
import { clientConfig } from '../config.ts';
import { nativeApi } from '../native-api.ts';
import { createConnectedFolderStore } from './create-connected-folder-store.ts';

export const connectedFolderStore = createConnectedFolderStore(() => nativeApi.projects);

export const folderBasename = basename;

/** Takes a deleted project's folder away from it. It needs only the agents, since it grants nothing. */
export async function releaseProjectFolder(projectId: string) {
  if (!clientConfig.agentsEnabled) return;
  try {
    await nativeApi.projects.disconnectFolder(projectId);
  } catch {
    // The delete has succeeded, and must not fail over a runtime that is not there.
  }
}
