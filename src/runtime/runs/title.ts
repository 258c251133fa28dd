import type { DesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';
import { FOREIGN_TEXT_RULE } from '@orvelle/config/foreign-text.ts';
import type { StagedAppConfig } from '@orvelle/runner-protocol/local-api.ts';
import { ADAPTERS } from '../clis/adapters.ts';
import { askOnce } from '../clis/ask-once.ts';
import type { CatalogOf } from '../clis/catalog.ts';
import { answerLimit } from '../clis/cli-process.ts';
import { locateCli } from '../clis/locate.ts';
import { log } from '../log.ts';
import { scratchFolder } from '../run-folder.ts';

interface TitleAsk {
  cli: DesktopCliId;
  modelId?: string;
  effort?: string;
  /** May hold what was typed into a terminal, so it must not be stored. */
  prompt: string;
}

/** Gives one short answer, with no tools and outside every conversation, or null. */
export async function askForTitle(
  dataRoot: string,
  catalogOf: CatalogOf,
  config: StagedAppConfig,
  ask: TitleAsk,
  closed: AbortSignal,
): Promise<string | null> {
  const cli = locateCli(dataRoot, ask.cli, scratchFolder(dataRoot), config);
  if (!cli) return null;
  try {
    const answer = await askOnce(
      ADAPTERS[ask.cli],
      { ...cli, signal: AbortSignal.any([closed, answerLimit()]) },
      {
        prompt: ask.prompt,
        model: ask.modelId ?? (await catalogOf(config).defaultModel(ask.cli)),
        effort: ask.effort,
        instructions: `Answer with the text that is asked for and nothing else. Use no tools. ${FOREIGN_TEXT_RULE}`,
      },
    );
    return answer || null;
  } catch {
    // The CLI's reason may quote the prompt.
    log(`${ask.cli} gave no title`);
    return null;
  }
}
