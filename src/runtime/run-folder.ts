import { globSync, lstatSync, mkdirSync, realpathSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import {
  refuseConnectedFolder,
  resolveConnectedFolderDenyDeps,
} from '@orvelle/agent-core/protected-folders.ts';
import { realPathOf } from '@orvelle/agent-core/real-paths.ts';
import { workRoot } from '@orvelle/agent-core/runtime-paths.ts';
import { openRuntimeState } from '@orvelle/agent-core/runtime-state.ts';
import type { StagedAppConfig } from '@orvelle/runner-protocol/local-api.ts';

/**
 * The name under which everything of a person and their workspace is kept. `project` must be a valid id, since
 * it becomes part of a path.
 */
export const workKey = ({ projectScoped, workOwner }: StagedAppConfig, project: string | undefined) =>
  ['local', projectScoped && project, workOwner].filter(Boolean).join('-');

export const judgeFolder = (dataRoot: string, path: string) =>
  refuseConnectedFolder(path, resolveConnectedFolderDenyDeps(dataRoot));

/**
 * The real path of the folder that a run may work in: the one that the person connected to
 * the project, else one in the data folder.
 */
export function runFolder(dataRoot: string, config: StagedAppConfig, project: string | undefined): string {
  const granted =
    config.projectsEnabled && project && openRuntimeState(dataRoot).connectedFolders.get(project);
  if (granted) return stillGranted(dataRoot, granted);
  const keyFolder = realFolder(join(workRoot(dataRoot), workKey(config, project)));
  return realFolder(join(keyFolder, config.productId));
}

/** Every folder that a run may have worked in: those in the data folder, and the connected ones. */
export function runFolders(dataRoot: string) {
  const root = realPathOf(workRoot(dataRoot));
  const own = globSync('*/*', { cwd: root }).map((name) => join(root, name));
  return [...own, ...openRuntimeState(dataRoot).connectedFolders.values()];
}

/** An empty folder, for a CLI that should see no files. */
export const scratchFolder = (dataRoot: string) => realFolder(join(dataRoot, 'scratch'));

/** Since the person connected the folder, it may have gone, or a link may have taken its place. */
function stillGranted(dataRoot: string, granted: string) {
  try {
    const { refusal, path } = judgeFolder(dataRoot, granted);
    if (!refusal && path === granted) return path;
  } catch {
    // The error below says it.
  }
  throw new Error(
    "This project's connected folder can no longer be used. Connect it again, or disconnect it.",
  );
}

/** An agent may have replaced its folder by a link, so that its next run could work elsewhere. */
function realFolder(path: string) {
  if (lstatSync(path, { throwIfNoEntry: false })?.isDirectory() === false) rmSync(path);
  mkdirSync(path, { recursive: true, mode: 0o700 });
  return realpathSync.native(path);
}
