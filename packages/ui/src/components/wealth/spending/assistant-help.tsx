import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import {
  SPENDING_SKILLS,
  type SpendingSkill,
  spendingSkillKeys,
} from '@orvelle/app-core/wealth/spending/skills.ts';
import { CalendarClock, ChartPie, type LucideIcon, PiggyBank, Repeat, Search } from 'lucide-react';
import { useId } from 'react';
import { cx } from '../../../lib/cx.ts';
import { isRepeatedClick } from '../../../lib/stray-press.ts';
import { Button } from '../../ui/button.tsx';
import { ConnectAiButton, useCanConnectAi } from '../frame/connect-ai-button.tsx';
import { useChatDraftOpener } from '../use-chat-draft.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';

const SKILL_GLYPHS: Record<SpendingSkill, LucideIcon> = {
  'find-savings': PiggyBank,
  'find-subscriptions': Repeat,
  'check-mistakes': Search,
  'where-money-goes': ChartPie,
  'explain-month': CalendarClock,
};

/**
 * Help with what the figures alone do not settle. The reader's own assistant comes first, where one can be
 * connected.
 */
export function AssistantHelp() {
  const t = useTranslations();
  const titleId = useId();
  const canConnect = useCanConnectAi();
  const { canUseAi } = useWorkspaceAccess();
  if (!canConnect && !canUseAi) return null;
  const askKey = canConnect ? 'wealth.spending.assistant.ask_builtin' : 'wealth.spending.assistant.ask';
  return (
    <section
      aria-labelledby={titleId}
      data-testid="spending-assistant"
      className="flex flex-wrap items-center gap-2"
    >
      <ConnectAiButton size="sm" />
      <p
        id={titleId}
        className={cx(
          'text-xs text-muted-foreground',
          canConnect && 'pl-1 @min-[62rem]/main:ml-auto',
          !canUseAi && 'sr-only',
        )}
      >
        {t(canUseAi ? askKey : 'wealth.connect_ai.cta')}
      </p>
      {canUseAi && <SkillButtons leads={!canConnect} />}
    </section>
  );
}

function SkillButtons({ leads }: { leads: boolean }) {
  const t = useTranslations();
  const { startSkill } = useChatDraftOpener();
  return (
    <div className="flex flex-wrap gap-1.5">
      {SPENDING_SKILLS.map((skill, index) => {
        const { label, prompt } = spendingSkillKeys(skill);
        const Glyph = SKILL_GLYPHS[skill];
        const isLead = leads && index === 0;
        return (
          <Button
            key={skill}
            variant={isLead ? 'default' : 'outline'}
            size="sm"
            data-testid={`spending-skill-${skill}`}
            className="px-2 text-xs"
            // Each press opens a conversation and may spend credits, so a double click counts once.
            onClick={() => isRepeatedClick() || startSkill(skill, t(prompt))}
          >
            <Glyph aria-hidden className={cx('size-3.5', !isLead && 'text-muted-foreground')} />
            {t(label)}
          </Button>
        );
      })}
    </div>
  );
}
