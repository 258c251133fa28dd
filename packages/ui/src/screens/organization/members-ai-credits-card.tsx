import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { type MutationResult, settleWrite } from '@orvelle/app-core/api/settle-write.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { useRead } from '@orvelle/app-core/query/use-read.ts';
import { useSettingsQuestion, WEALTH_SETTINGS_KEY } from '@orvelle/app-core/wealth/settings-read.ts';
import { refreshWealthReads } from '@orvelle/app-core/wealth/stale-reads.ts';
import type { WealthSettings } from '@orvelle/wealth/wire/settings.ts';
import { useQueryClient } from '@tanstack/react-query';
import { Skeleton } from '../../components/ui/skeleton.tsx';
import { refusalMessage, useWealthApi } from '../../components/wealth/api.ts';
import { InfoControl } from '../../components/wealth/figures/info-control.tsx';
import { useWorkspace } from '../../components/wealth/workspace.ts';
import { useWrite } from '../../hooks/use-write.ts';
import { SectionCard, SwitchRow } from '../_shared/section-card.tsx';

const FAILED_KEY = 'wealth.workspaces.ai_credits_failed';

/** The owner pays for the assistant, and so decides whether the others may use it. */
export function MembersAiCreditsCard() {
  const t = useTranslations();
  const api = useWealthApi();
  const { key } = useWorkspace();
  const queryClient = useQueryClient();
  const { data, error } = useRead({ ...useSettingsQuestion(api, key), holdsOver: true });
  const { runMutation, isBusy } = useWrite();
  const isOn = !error && data?.org.membersUseAiCredits !== false;
  const title = t('wealth.workspaces.ai_credits_title');

  async function save(membersUseAiCredits: boolean): Promise<MutationResult> {
    let settings: WealthSettings | undefined;
    let message: string | undefined;
    const result = await settleWrite(
      async () => {
        const response = await api.wealth.settings.$patch({ json: { org: { membersUseAiCredits } } });
        if (response.ok) settings = await response.json();
        else message = await refusalMessage(response, t, FAILED_KEY);
        return response;
      },
      async () => {
        settings = await readAnswer(api.wealth.settings.$get());
        const { org } = settings;
        // The service may leave the switch out while it is on.
        const isStored = (org.membersUseAiCredits !== false) === membersUseAiCredits;
        return isStored && org.organizationId === data?.org.organizationId;
      },
    );
    if (result.outcome === 'ok' && settings) {
      const reads = { queryKey: [...WEALTH_SETTINGS_KEY, key] };
      // An answer that is on its way may be from before the change.
      await queryClient.cancelQueries(reads);
      queryClient.setQueriesData(reads, settings);
    }
    // The change may have been made. The switch must say so once that can be read.
    if (result.outcome === 'in-doubt') await refreshWealthReads(queryClient);
    return result.outcome === 'failed' ? { outcome: 'failed', message } : result;
  }

  const copy = { success: t('wealth.workspaces.ai_credits_saved'), failed: t(FAILED_KEY) };
  const hint = error ? 'load_failed' : isOn ? 'on_hint' : 'off_hint';
  return (
    <SectionCard
      title={title}
      about={<InfoControl label={title}>{t('wealth.workspaces.ai_credits_description')}</InfoControl>}
    >
      <SwitchRow
        label={t('wealth.workspaces.ai_credits_label')}
        hint={t(`wealth.workspaces.ai_credits_${hint}`)}
        placeholder={!data && !error && <Skeleton className="h-[1.15rem] w-8 shrink-0 rounded-full" />}
        checked={isOn}
        disabled={error !== null}
        isBusy={isBusy}
        onChange={(next) => runMutation(() => save(next), copy)}
      />
    </SectionCard>
  );
}
