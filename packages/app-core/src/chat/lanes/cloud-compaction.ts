// Replaces the older turns of a conversation by a summary, when the person asks for it or the window is full.

import {
  applyCompaction,
  canCompact,
  flattenTranscript,
  isNearlyFull,
  shouldAutoCompact,
  splitForCompaction,
} from '@orvelle/ai/compaction.ts';
import { cloudContextUsage, standingTokens } from '../context-usage.ts';
import { isThreadChanged } from '../errors/chat-error.ts';
import type { CompactionOutcome } from './chat-backend.ts';
import { takeTurnsFromElsewhere } from './cloud-catch-up.ts';
import { type CloudChatHost, summaryModelOf } from './cloud-request.ts';
import type { CloudStateStore } from './cloud-state.ts';
import { withUntoldCalls } from './cloud-transcript.ts';

/** How the id of a compaction's recap begins. The controller knows a compacted conversation by it. */
export const COMPACT_ID_PREFIX = 'compact-';

/**
 * Waits for the end of a running answer first. What is queued behind that then goes out after the summary.
 */
export async function compact(state: CloudStateStore, host: CloudChatHost): Promise<CompactionOutcome> {
  const { generation } = state.now;
  while (state.now.run) await state.now.run.ended;
  if (state.now.generation !== generation) return 'skipped';
  if (state.now.waitsFor || !canCompact(state.now.transcript)) return 'skipped';
  const compactions = state.now.compactions + 1;
  const isCompacting = () => state.now.waitsFor === 'summary' && state.now.compactions === compactions;
  state.set({ waitsFor: 'summary', compactions });
  try {
    await takeTurnsFromElsewhere(state, host);
    const { transcript } = state.now;
    if (!isCompacting()) return 'skipped';
    const { older } = splitForCompaction(transcript);
    const summary = await host.summarize({
      transcript: flattenTranscript(older.map(withUntoldCalls)),
      ...summaryModelOf(state.input()),
    });
    // Otherwise the summary would replace another conversation, or a card that was answered meanwhile.
    if (!isCompacting() || state.now.transcript !== transcript) return 'skipped';
    if (summary === null) {
      state.set({ compactedCount: transcript.length });
      return 'failed';
    }
    const compacted = applyCompaction(transcript, summary, `${COMPACT_ID_PREFIX}${Date.now()}`);
    state.set({ transcript: compacted, compactedCount: compacted.length, carriedCount: 0, waitsFor: null });
    return 'compacted';
  } catch {
    // A notice tells of a conversation that was changed elsewhere, and shows what became of it.
    return isThreadChanged(state.now.lastError) ? 'skipped' : 'failed';
  } finally {
    if (isCompacting()) state.setWaitsFor(null);
  }
}

export function compactIfFull(state: CloudStateStore, host: CloudChatHost) {
  const { contextWindow, thread } = state.input();
  const { transcript: messages, status, compactedCount: lastCompactedCount } = state.now;
  if (!thread || status !== 'idle') return;
  // Where the instructions and the tools alone fill the window, a summary frees nothing.
  const isTooSmall = contextWindow !== undefined && isNearlyFull(standingTokens(messages), contextWindow);
  const tooSmallWindow = isTooSmall ? contextWindow : null;
  if (tooSmallWindow !== state.now.tooSmallWindow) state.set({ tooSmallWindow });
  const { tokens } = cloudContextUsage(messages, contextWindow);
  const usage = { messages, tokens, contextWindow, lastCompactedCount };
  if (!isTooSmall && shouldAutoCompact(usage)) void compact(state, host);
}
