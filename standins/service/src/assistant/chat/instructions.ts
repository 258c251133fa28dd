import { aiPrompts } from '@orvelle/config/ai-prompts.ts';
import { desktopConfig } from '@orvelle/config/desktop.ts';
import { FOREIGN_TEXT_RULE } from '@orvelle/config/foreign-text.ts';
import type { Role } from '../../request-context.ts';
import type { Asker } from '../threads/threads.ts';

const STANDINGS: Record<Role, string> = {
  owner: 'its owner',
  admin: 'an editor',
  member: 'a viewer, who can read the books but not change them',
};

export const instructionsFor = ({ workspace }: Asker, today: string, skill: string | undefined) =>
  [
    desktopConfig.agents.instructions,
    aiPrompts.capability,
    aiPrompts.askUser,
    FOREIGN_TEXT_RULE,
    `Today is ${today}. Without a workspace argument the tools act in the workspace with the id ${workspace.id}, ` +
      `where the user is ${STANDINGS[workspace.role]}.`,
    skill && `The user started the skill "${skill}". Load it with skill_get and follow it.`,
  ]
    .filter(Boolean)
    .join('\n\n');
