import type { Deps } from '../../request-context.ts';
import type { Asker } from '../threads/threads.ts';

export interface WaitingCall {
  runId: string;
  toolCallId: string;
  toolName: string;
  input: unknown;
  /** The digest of the preview on its card. It is null for a question, which has no preview. */
  digest: string | null;
  /** The person's own day when they asked. A card that is answered after midnight still means that day. */
  today?: string;
}

const OWN = 'user_id = ? AND workspace_id = ?';

export type WaitingCalls = ReturnType<typeof openWaitingCalls>;

/**
 * The calls that wait for the user's answer. They lie apart from the threads, because a compaction
 * moves a card to a new thread, and because a client can write any card into a thread: only what
 * stands here is ever run.
 */
export function openWaitingCalls({ database: { sqlite } }: Deps) {
  sqlite.exec(`CREATE TABLE IF NOT EXISTS ai_waiting_call (
    user_id TEXT NOT NULL REFERENCES user (id) ON DELETE CASCADE,
    workspace_id TEXT NOT NULL REFERENCES organization (id) ON DELETE CASCADE,
    run_id TEXT NOT NULL, tool_call_id TEXT NOT NULL, call TEXT NOT NULL,
    PRIMARY KEY (run_id, tool_call_id)) STRICT`);

  return {
    add({ reader, workspace }: Asker, call: WaitingCall) {
      sqlite
        .prepare('REPLACE INTO ai_waiting_call VALUES (?, ?, ?, ?, ?)')
        .run(reader.id, workspace.id, call.runId, call.toolCallId, JSON.stringify(call));
    },
    find({ reader, workspace }: Asker, runId: string, toolCallId = ''): WaitingCall | undefined {
      const row = sqlite
        .prepare(`SELECT call FROM ai_waiting_call WHERE ${OWN} AND run_id = ? AND tool_call_id = ?`)
        .get(reader.id, workspace.id, runId, toolCallId);
      return row && JSON.parse(String(row.call));
    },
    remove({ reader, workspace }: Asker, runId: string, toolCallId = '') {
      sqlite
        .prepare(`DELETE FROM ai_waiting_call WHERE ${OWN} AND run_id = ? AND tool_call_id = ?`)
        .run(reader.id, workspace.id, runId, String(toolCallId));
    },
    /** Forgets the calls whose card is in no thread any more. */
    sweep({ reader, workspace }: Asker) {
      sqlite
        .prepare(`DELETE FROM ai_waiting_call AS waiting WHERE ${OWN} AND NOT EXISTS (
          SELECT 1 FROM ai_thread AS thread JOIN ai_message ON thread_serial = serial
          WHERE thread.user_id = waiting.user_id AND instr(body, waiting.run_id))`)
        .run(reader.id, workspace.id);
    },
  };
}
