import type { Outlines } from './outline.ts';

/** The widgets that draw a tool's answer. The service names them in its links. */
export type WidgetViewId =
  'organization' | 'net-worth' | 'change-preview' | 'needs-update' | 'spending' | 'holding' | 'invitations';

type ToolCall = { sessionId: string; name: string; args: Record<string, unknown> };

/** What the chat's widgets call. A tool's answer has no fixed shape, so every body is read loosely. */
export interface WidgetRoutes {
  '/ai/tools/call': {
    post: {
      json: ToolCall & { callId: string };
      /** This is what a call answers that has worked. A failed one may lack the result, and is read all the same. */
      answer: { ok: boolean; result: object | string; error?: unknown };
    };
  };
  '/ai/tools/session': { post: { json: { projectId?: string }; answer: unknown } };
  '/ai/widgets/approvals': { post: { json: ToolCall; answer: unknown } };
  '/ai/widgets/approvals/decide': {
    post: {
      json: { sessionId: string; toolCallId: string; approved: boolean; digest?: string };
      answer: unknown;
    };
  };
  '/ai/widgets/links': { get: { answer: unknown } };
}

export const widgetAnswers = {
  'POST /ai/tools/call': { ok: 'any', result: 'any', 'error?': 'any' },
} satisfies Outlines<WidgetRoutes>;
