import type { RunnerCliModel } from '@orvelle/ai/model-option.ts';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { ApiRoutes } from '../../api/api-routes.ts';
import { createApiClient } from '../../api/create-api-client.ts';
import { buildLocalModelOptions } from './build-local-model-options.ts';
import { createModelRoster } from './model-roster.ts';

const tool = (toolId: string, authHealth = 'healthy') => ({
  toolId,
  authHealth,
  images: true,
  documents: true,
});
const tools = [tool('codex'), tool('grok'), tool('opencode', 'needs-reauth')];

it('offers the connected CLIs, by their seeds until the runtime has told their models', () => {
  const seeded = buildLocalModelOptions(tools);
  expect(seeded.providers.map(({ id }) => id)).toEqual(['codex', 'grok']);
  expect(seeded.modelsFor('grok')).toMatchObject([{ key: 'grok@local', label: 'Default' }]);
  expect(seeded.labelFor('codex@local@gpt-5.5')).toBe('Codex - GPT-5.5');
  expect(seeded.contextWindowFor('grok@local')).toBeUndefined();

  const models: RunnerCliModel[] = [
    { id: 'a', name: 'A', contextWindow: 1 },
    { id: 'b', name: 'B', contextWindow: 2, recommended: true },
  ];
  const landed = buildLocalModelOptions(tools, new Map(Object.entries({ grok: models, codex: [] })));
  expect(['grok@local', 'grok@local@a'].map(landed.contextWindowFor)).toEqual([2, 1]);
  expect(landed.modelsFor('codex')).toMatchObject([{ label: 'Default' }]);
});

it("asks for a CLI's models once, again after a failure, and loads only for the pane in view", async () => {
  const answer = Promise.withResolvers<RunnerCliModel[]>();
  const models = vi.fn((id: string) => (id === 'codex' ? answer.promise : Promise.reject(new Error('Down'))));
  const { store, reload } = createModelRoster({ tools: async () => tools, models }, null);
  reload();
  await vi.waitFor(() => expect(models).toHaveBeenCalledTimes(2));
  expect(store.getState().loading).toBe(false);
  store.getState().discover('codex');
  expect(store.getState().loading).toBe(true);
  store.getState().discover('grok');
  answer.resolve([]);
  await vi.waitFor(() =>
    expect(store.getState()).toMatchObject({ loading: false, discovered: new Map([['codex', []]]) }),
  );
  store.getState().discover('codex');
  expect(models.mock.calls.flat()).toEqual(['codex', 'grok', 'grok']);
});

it('keeps the catalogue through an outage, and empties it when it is refused', async () => {
  const providers = [{ id: 'platform', name: 'House', kind: 'builtin', connected: true }];
  const fetch = vi.fn(async () => Response.json({ providers, models: [] }));
  const clis = { tools: async () => [], models: async () => [] };
  const { store, reload } = createModelRoster(clis, createApiClient<ApiRoutes>('', fetch));
  const read = async () => {
    const { discover } = store.getState();
    reload();
    await vi.waitFor(() => expect(store.getState().discover).not.toBe(discover));
    return store.getState().catalog?.providers.length;
  };
  expect(await read()).toBe(1);
  fetch.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  expect(await read()).toBe(1);
  fetch.mockResolvedValueOnce(new Response(null, { status: 403 }));
  expect(await read()).toBe(0);

  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  fetch.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  reload();
  await vi.advanceTimersByTimeAsync(10_000);
  await vi.waitFor(() =>
    expect(store.getState()).toMatchObject({ hasCatalogFailed: false, catalog: { providers } }),
  );
});
