import { isText, memberOf } from '@orvelle/ai/streamed-message.ts';
import { isToolApprovalPreview } from '@orvelle/ai/tool-approval.ts';
import { isFailedToolResult, TOOL_FAILED } from '@orvelle/ai/tool-failure.ts';
import { errorMessage } from '@orvelle/utils/helpers/error-message.ts';
import { fieldsOf, isRecord } from '@orvelle/utils/helpers/records.ts';
import type { QueryClient } from '@tanstack/react-query';
import type { ApiClient } from '../api/api-routes.ts';
import { readRefusal } from '../api/read-answer.ts';
import { approvalOutcome } from '../chat/lanes/chat-backend.ts';
import { type QueryScope, queryKeys } from '../query/query-keys.ts';
import type {
  HeldCallDecision,
  HeldWidgetCall,
  McpAppView,
  ToolArguments,
  WidgetToolResult,
} from './view.ts';

const WIDGET_READ_STALE_MS = 300_000;

/** The id of the widget for each tool, by the tool's name. */
export type WidgetLinks = Record<string, string>;

/** A read that failed is thrown, since the cache keeps whatever is answered. */
class WidgetReadFailure extends Error {}

const failureOf = (error: unknown) => ({ error: errorMessage(error) });

const NOT_SHOWN = { error: `${TOOL_FAILED}: the app could not show this change.` };

export async function fetchWidgetLinks(client: ApiClient): Promise<WidgetLinks> {
  const response = await client.ai.widgets.links.$get();
  if (!response.ok) throw new Error(`widget links answered ${response.status}`);
  const links = memberOf(await response.json(), 'links');
  const entries = isRecord(links) ? Object.entries(links) : [];
  return Object.fromEntries(entries.filter((entry): entry is [string, string] => isText(entry[1])));
}

async function mintSession(client: ApiClient, projectId: string | null): Promise<string> {
  const response = await client.ai.tools.session.$post({ json: projectId ? { projectId } : {} });
  if (!response.ok) throw new Error(`tools session answered ${response.status}`);
  const sessionId = memberOf(await response.json(), 'sessionId');
  if (!isText(sessionId)) throw new Error('tools session answered no session');
  return sessionId;
}

const sessionGone = async (response: Response) =>
  response.status === 404 &&
  ['not_found', 'session_gone'].includes((await readRefusal(response)).reason ?? '');

export function readResult(body: unknown): WidgetToolResult {
  if (!isRecord(body)) return { error: 'The tool answered nothing.' };
  const { ok, error, result } = body;
  if (ok !== true) return { error: isText(error) ? error : 'The tool reported an error.' };
  if (isFailedToolResult(result)) return { error: String(result) };
  return isText(memberOf(result, 'error')) ? { error: JSON.stringify(result) } : { data: result };
}

function heldCallOf(value: unknown): HeldWidgetCall | null {
  const { runId, toolCallId, toolName, preview } = fieldsOf(value);
  const isHeld = isText(runId) && isText(toolCallId) && isText(toolName) && isToolApprovalPreview(preview);
  return isHeld ? { runId, toolCallId, toolName, preview } : null;
}

export function widgetTransport(
  client: ApiClient,
  queryClient: QueryClient,
  scope: QueryScope,
  projectId: string | null,
): Required<Pick<McpAppView, 'callTool' | 'approvals'>> {
  const sessionKey = queryKeys.ai.widgetSession(scope);
  const session = () =>
    queryClient.fetchQuery({
      queryKey: sessionKey,
      queryFn: () => mintSession(client, projectId),
      staleTime: Infinity,
      gcTime: Infinity,
    });

  /** Sends a request in the widgets' session. A session that the service no longer knows is renewed once. */
  async function inSession(send: (sessionId: string) => Promise<Response>) {
    const sessionId = await session();
    const response = await send(sessionId);
    if (!(await sessionGone(response))) return response;
    // Another request may have renewed the session meanwhile, and that one is good.
    if (queryClient.getQueryData(sessionKey) === sessionId)
      queryClient.removeQueries({ queryKey: sessionKey });
    return send(await session());
  }

  async function read(name: string, args: ToolArguments) {
    const response = await inSession((sessionId) =>
      client.ai.tools.call.$post({
        json: { sessionId, callId: `widget_read_${crypto.randomUUID()}`, name, args },
      }),
    );
    if (!response.ok) throw new WidgetReadFailure(`The app answered ${response.status}.`);
    const result = readResult(await response.json());
    if (result.error !== undefined) throw new WidgetReadFailure(result.error);
    return result;
  }

  async function hold(name: string, args: ToolArguments) {
    const response = await inSession((sessionId) =>
      client.ai.widgets.approvals.$post({ json: { sessionId, name, args } }),
    );
    const approval = response.ok && heldCallOf(memberOf(await response.json(), 'approval'));
    return approval ? { approval } : NOT_SHOWN;
  }

  return {
    async callTool(name, args = {}) {
      const queryKey = queryKeys.ai.widgetRead(scope, name, args);
      // A read that was sent before a change may answer with old figures. It is waited for, and made again.
      const earlier = queryClient.getQueryCache().find({ queryKey, exact: true });
      if (earlier?.state.isInvalidated) await earlier.promise?.catch(() => {});
      return queryClient
        .fetchQuery({
          queryKey,
          queryFn: () => read(name, args),
          staleTime: WIDGET_READ_STALE_MS,
          retry: false,
        })
        .catch(failureOf);
    },
    approvals: { request: (name, args) => hold(name, args).catch(() => NOT_SHOWN) },
  };
}

/** Decides a held call. That works only in the session that holds it, so no session is renewed here. */
export async function decideHeldCall(
  client: ApiClient,
  { runId, toolCallId }: HeldWidgetCall,
  approved: boolean,
  digest?: string,
): Promise<HeldCallDecision> {
  try {
    const response = await client.ai.widgets.approvals.decide.$post({
      json: { sessionId: runId, toolCallId, approved, digest },
    });
    const outcome = approvalOutcome(response);
    if (outcome !== 'accepted') return { outcome };
    const body = await response.json().catch(() => null);
    const hasRun = memberOf(body, 'status') === 'done';
    return { outcome, ...(hasRun && { result: readResult(memberOf(body, 'result')) }) };
  } catch {
    return { outcome: 'failed' };
  }
}

/** The path, query and fragment of a link to the application's own pages. Null for any other link. */
export function ownPath(url: string, webUrl: string): string | null {
  try {
    const { origin } = new URL(webUrl);
    const link = new URL(url, origin);
    return link.origin === origin ? link.pathname + link.search + link.hash : null;
  } catch {
    return null;
  }
}
