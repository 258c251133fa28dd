import { listFolderFiles } from '../agents/folders/folder-files.ts';
import { projectFolders } from '../agents/folders/project-folders.ts';
import { refuse, requireNonEmptyString } from '../ipc-guards.ts';
import { agentHandler } from './agent-handler.ts';
import type { CallHandlers } from './handle.ts';

const projectIdOf = ([id]: unknown[], label: string) => requireNonEmptyString(id, `${label}.projectId`);

export const projectCalls = {
  'projects:connect-folder': agentHandler(projectIdOf, projectFolders.connect),
  'projects:disconnect-folder': agentHandler(projectIdOf, projectFolders.disconnect),
  'projects:connected-folder': agentHandler(projectIdOf, projectFolders.read),
  'projects:folder-files': agentHandler(
    (args, label) => ({
      projectId: projectIdOf(args, label),
      query: typeof args[1] === 'string' ? args[1] : refuse(`${label}.query`, ' must be a string'),
    }),
    async ({ projectId, query }) => listFolderFiles((await projectFolders.read(projectId)).path, query),
  ),
} satisfies Partial<CallHandlers>;
