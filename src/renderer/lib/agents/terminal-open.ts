import { sentenceOf } from '@orvelle/utils/helpers/error-message.ts';
import type { TerminalOpenRequest } from '../../../bridge/payloads/agents.ts';
import { clientConfig } from '../config.ts';

interface Failure {
  ok: false;
  reason: string;
  message?: string;
}

export type TerminalOpenResult = { ok: true; sessionId: string } | Failure;

export interface TerminalOpenSeams {
  /** Stages the configuration that a terminal is composed from, and starts the runtime. Never rejects. */
  ensureReady(): Promise<{ ok: true } | Failure>;
  /** Answers the session's id. */
  spawn(request: TerminalOpenRequest): Promise<string>;
}

/** Whether any terminal call may reach the host at all. */
export const terminalEnabled = (): boolean => clientConfig.agentsEnabled;

export async function runTerminalOpen(
  { ensureReady, spawn }: TerminalOpenSeams,
  { cli, cols, rows, folderId, modelId, project }: TerminalOpenRequest,
): Promise<TerminalOpenResult> {
  const readiness = await ensureReady();
  // A terminal is a process of its own, and does without a runtime that failed to start.
  if (!readiness.ok && readiness.reason !== 'start-failed') {
    const { reason, message } = readiness;
    return { ok: false, reason, ...(message && { message }) };
  }
  try {
    const choices = {
      ...(folderId && { folderId }),
      ...(modelId && { modelId }),
      ...(project && { project }),
    };
    return { ok: true, sessionId: await spawn({ cli, cols, rows, ...choices }) };
  } catch (error) {
    console.warn('A terminal could not be opened', error);
    return { ok: false, reason: 'spawn-failed', message: sentenceOf(error) ?? undefined };
  }
}
