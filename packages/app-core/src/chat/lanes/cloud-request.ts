import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import { makeModelKey } from '@orvelle/runner-protocol/model-key.ts';
import type { Fetch } from '../../api/create-api-client.ts';
import { DEFAULT_EFFORT } from '../models/effort.ts';

/** Where the next request goes. */
export interface CloudLaneInput {
  /** Empty leaves it to the service. */
  cloudModel: string;
  cloudProvider: string;
  thread: string;
  contextWindow?: number;
  reasoningEffort?: string;
  /** Absent while the person has not answered. */
  webSearch?: boolean;
  projectId?: string;
}

export interface CloudChatHost {
  /** The chat route's address. */
  chatApi: string;
  /** It streams the body, names the workspace on screen, and tells of a dead session. */
  fetch: Fetch;
  credentials?: RequestCredentials;
  /** How long more of an answer may wait to be drawn. */
  throttleMs?: number;
  /** Whether a write that is held for approval can be answered here. */
  approvals?: boolean;
  /** The turns as the service has them. */
  readThread(id: string): Promise<readonly ChatViewMessage[]>;
  /** Null when the route refused. */
  summarize(request: { transcript: string; model?: string }): Promise<string | null>;
}

/** The same for a turn and for its resume, so that both are billed to one model. */
export function routingBody(input: CloudLaneInput, { approvals }: CloudChatHost) {
  const { thread, cloudModel: model, cloudProvider: provider, reasoningEffort, webSearch, projectId } = input;
  return {
    thread,
    ...(model && { model, ...(provider && { provider }) }),
    ...(reasoningEffort && reasoningEffort !== DEFAULT_EFFORT && { reasoningEffort }),
    ...(webSearch !== undefined && { webSearch }),
    ...(projectId && { projectId }),
    ...(approvals && { approvals }),
  };
}

export const summaryModelOf = ({ cloudModel, cloudProvider }: CloudLaneInput) =>
  cloudModel ? { model: cloudProvider ? makeModelKey(cloudProvider, cloudModel) : cloudModel } : {};
