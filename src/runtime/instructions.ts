import { FOREIGN_TEXT_RULE } from '@orvelle/config/foreign-text.ts';
import type { StagedAppConfig } from '@orvelle/runner-protocol/local-api.ts';

/** What a CLI is told before anything else, in a chat and in a terminal. */
export const composeInstructions = (config: StagedAppConfig, hasProductTools: boolean) =>
  [
    `You are the assistant inside ${config.productName}.`,
    config.instructions,
    hasProductTools && config.toolsNudge,
    FOREIGN_TEXT_RULE,
  ]
    .filter(Boolean)
    .join('\n\n');
