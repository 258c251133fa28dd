import type { StoredKeys } from '@orvelle/app-core/api/ai-routes.ts';
import { readAnswer } from '@orvelle/app-core/api/read-answer.ts';
import { useApiClient } from '@orvelle/app-core/api/use-api-client.ts';
import { notifyProvidersChanged } from '@orvelle/app-core/chat/prefs/page-chat-prefs.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { queryKeys } from '@orvelle/app-core/query/query-keys.ts';
import { useRead } from '@orvelle/app-core/query/use-read.ts';
import { useWorkspace } from '@orvelle/app-core/seams/seams.tsx';
import { isAiProvider } from '@orvelle/config/ai-providers.ts';
import { fieldsOf } from '@orvelle/utils/helpers/records.ts';
import { useEffect } from 'react';
import { toast } from 'sonner';
import { useWrite } from '../../hooks/use-write.ts';

/** The viewer's own keys. A typed one only passes through `save`: no cache ever holds it. */
export function useProviderKeys(isOffered: boolean) {
  const t = useTranslations('screens.models.keys.toasts');
  const { keys } = useApiClient().ai;
  const { organizationId } = useWorkspace();
  const write = useWrite({ concurrent: true });
  const { data, error, hasLoadedOnce, refresh } = useRead({
    key: queryKeys.ai.keys(queryKeys.scope(null, organizationId)),
    read: isOffered ? (options) => readAnswer(keys.$get(undefined, options)) : null,
    gcTime: 0,
    retry: false,
  });

  useEffect(() => {
    if (error) toast.error(t('load_failed'), { id: 'provider-keys' });
  }, [error, t]);

  /** When no answer comes, the stored keys tell whether the change was made. */
  async function isMade(write: Promise<Response>, isStored: (rows: StoredKeys['keys']) => boolean) {
    const response = await write.catch(() => null);
    if (response && response.status < 500) return response.ok;
    const stored = await readAnswer(keys.$get()).catch(() => null);
    return stored !== null && isStored(stored.keys);
  }

  async function announceChange(text: string) {
    toast.success(text);
    await refresh();
    notifyProvidersChanged();
  }

  async function test(provider: string, model?: string) {
    const shown = { id: `test-${provider}` };
    toast.loading(t('test_running'), shown);
    const body = await keys[':provider'].test
      .$post({ param: { provider }, json: model ? { model } : {} })
      .then((response) => response.json())
      .catch(() => null);
    const answer = fieldsOf(body);
    if (answer.ok === true) {
      const tried = typeof answer.model === 'string' && answer.model;
      toast.success(tried ? t('test_passed_model', { model: tried }) : t('test_passed'), shown);
    } else if (answer.error === 'no_model' && !model) {
      toast.dismiss(shown.id);
      return 'needs-model';
    } else {
      toast.error(testFailure(typeof answer.error === 'string' ? answer.error : ''), shown);
    }
    return 'done';
  }

  function testFailure(error: string) {
    if (error === 'no_provider_key') return t('test_no_key');
    return error === 'no_model' ? t('test_no_model') : t('test_failed', { error });
  }

  return {
    loaded: hasLoadedOnce,
    hasFailed: error !== null,
    refresh,
    managedByOwner: data?.managedByOwner === true,
    keyOf: (id: string) => data?.keys.find(({ provider }) => provider === id && isAiProvider(provider)),
    /** `onSaved` comes before the keys are read again. */
    async save(json: { provider: string; key: string; baseUrl?: string }, onSaved: () => void) {
      const isSaved = await isMade(keys.$put({ json }), (rows) =>
        rows.some(
          ({ provider, last4, baseUrl }) =>
            provider === json.provider && json.key.endsWith(last4) && baseUrl === json.baseUrl,
        ),
      );
      if (!isSaved) return false;
      onSaved();
      await announceChange(t('saved'));
      return true;
    },
    remove: (provider: string) =>
      write.run(async () => {
        const isRemoved = await isMade(keys[':provider'].$delete({ param: { provider } }), (rows) =>
          rows.every((row) => row.provider !== provider),
        );
        if (isRemoved) await announceChange(t('removed'));
        else toast.error(t('remove_failed'));
      }, `remove:${provider}`),
    test: (provider: string, model?: string) => write.run(() => test(provider, model), `test:${provider}`),
    isTesting: (provider: string) => write.busyKinds.includes(`test:${provider}`),
  };
}
