import { isDesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';
import type { LocalCliCatalogEntry, LocalCliInstallResult } from '@orvelle/runner-protocol/local-api.ts';
import { sentenceOf } from '@orvelle/utils/helpers/error-message.ts';

export type CliCatalogRowState = 'connected' | 'signed-out' | 'ready' | 'needs-signin' | 'not-installed';
export type CliInstallAction = 'install' | 'update' | 'none';

export interface CliCatalogRow {
  toolId: string;
  displayName: string;
  state: CliCatalogRowState;
  install: CliInstallAction;
}

export type CliInstall = (toolId: string) => Promise<LocalCliInstallResult>;

interface CliInstallSummary {
  installed: string[];
  userManaged: string[];
  failed: { name: string; reason: string }[];
}

/**
 * A stored connection counts more than what was found on the machine, since the model picker goes by it. Only a
 * CLI that its account has refused is told apart, since it can answer nothing.
 */
function cliCatalogRowState({
  connected,
  installed,
  authenticated,
  signedOut,
}: LocalCliCatalogEntry): CliCatalogRowState {
  if (connected) return signedOut ? 'signed-out' : 'connected';
  if (!installed) return 'not-installed';
  return authenticated ? 'ready' : 'needs-signin';
}

function cliInstallAction({ toolId, installed }: LocalCliCatalogEntry): CliInstallAction {
  if (!isDesktopCliId(toolId)) return 'none';
  return installed ? 'update' : 'install';
}

export const buildCliCatalogRows = (entries: readonly LocalCliCatalogEntry[]): CliCatalogRow[] =>
  entries.map((entry) => ({
    toolId: entry.toolId,
    displayName: entry.displayName,
    state: cliCatalogRowState(entry),
    install: cliInstallAction(entry),
  }));

export const cliUpdateTargets = (rows: readonly CliCatalogRow[]) =>
  rows.filter(({ install }) => install === 'update');

export const runCliInstall = (install: CliInstall, toolId: string): Promise<LocalCliInstallResult> =>
  install(toolId).catch((error) => ({ status: 'failed', reason: sentenceOf(error) ?? '' }));

/** Installs one after the other, since all write into one folder. A failure does not stop those after it. */
export async function runCliInstallAll(install: CliInstall, targets: readonly CliCatalogRow[]) {
  const summary: CliInstallSummary = { installed: [], userManaged: [], failed: [] };
  for (const { toolId, displayName: name } of targets) {
    const verdict = await runCliInstall(install, toolId);
    if (verdict.status === 'failed') summary.failed.push({ name, reason: verdict.reason });
    else summary[verdict.status === 'installed' ? 'installed' : 'userManaged'].push(name);
  }
  return summary;
}
