import { dialog } from 'electron';

/** The person's choice in this dialog is their consent. The page never names a path. */
export async function showFolderDialog(): Promise<string | null> {
  const { canceled, filePaths } = await dialog.showOpenDialog({ properties: ['openDirectory'] });
  return (!canceled && filePaths[0]) || null;
}
