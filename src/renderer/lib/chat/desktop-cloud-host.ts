import type { CloudChatHost } from '@orvelle/app-core/chat/lanes/cloud-request.ts';
import { createRpcThreadApi } from '@orvelle/app-core/chat/sessions/thread-api.ts';
import { api } from '../api.ts';
import { authChatFetch } from '../backend/auth-fetch.ts';
import { clientConfig } from '../config.ts';

export const rpcThreadApi = createRpcThreadApi(api);

export const desktopCloudHost: CloudChatHost = {
  chatApi: `${clientConfig.apiUrl}/ai/chat`,
  fetch: authChatFetch,
  approvals: true,
  readThread: async (id) => (await rpcThreadApi.read(id)) ?? { messages: [] },
  async summarize(json) {
    const response = await api.ai.summarize.$post({ json });
    if (!response.ok) return null;
    const { summary } = await response.json();
    if (typeof summary !== 'string') throw new Error('summarize answered 200 without a summary');
    return summary;
  },
};
