import { App } from '@modelcontextprotocol/ext-apps';
import { type CallToolResult, ErrorCode } from '@modelcontextprotocol/sdk/types.js';
import { memberOf } from '@orvelle/ai/streamed-message.ts';
import {
  INLINE_ONLY,
  type McpAppView,
  NO_ANSWER,
  type WidgetToolResult,
} from '@orvelle/app-core/mcp-app/view.ts';
import { product } from '@orvelle/config/product.ts';

const NO_CALLS = 'tool_failed: This assistant lets no card make a change. Ask for it in the chat instead.';

/** A call that was rejected may still have reached the service, unless the host knows no such calls. */
const rejectionOf = (error: unknown): WidgetToolResult => ({
  error: memberOf(error, 'code') === ErrorCode.MethodNotFound ? NO_CALLS : NO_ANSWER,
});

function resultOf({ isError, content, structuredContent }: CallToolResult): WidgetToolResult {
  const text = content.find((block) => block.type === 'text')?.text ?? '';
  if (isError) return { error: text };
  try {
    // A host may pass on the text alone.
    return { data: structuredContent ?? JSON.parse(text) };
  } catch {
    return { data: text };
  }
}

/** The formatters throw on a tag that is none, such as "en_US". */
function usableLocale(tag: string | undefined) {
  try {
    return Intl.getCanonicalLocales(tag)[0];
  } catch {
    return undefined;
  }
}

/** Connects to the outside assistant that frames this page, and hands on a new view whenever it says something. */
export function followHost(webOrigin: string, onDidChange: (view: McpAppView) => void) {
  const app = new App({ name: product.protocol, version: '1.0.0' });
  const canOpenLink = (url: string) =>
    app.getHostCapabilities()?.openLinks !== undefined &&
    URL.canParse(url) &&
    new URL(url).origin === webOrigin;

  let view: McpAppView = {
    status: 'connecting',
    theme: 'light',
    ...INLINE_ONLY,
    callTool: (name, args = {}) => app.callServerTool({ name, arguments: args }).then(resultOf, rejectionOf),
    canOpenLink,
    openLink: async (url) =>
      canOpenLink(url) &&
      app.openLink({ url }).then(
        ({ isError }) => !isError,
        () => false,
      ),
  };

  function update(change: Partial<McpAppView>) {
    const { theme = 'light', locale, toolInfo } = app.getHostContext() ?? {};
    view = { ...view, theme, locale: usableLocale(locale), toolName: toolInfo?.tool.name, ...change };
    onDidChange(view);
  }

  app.addEventListener('toolinput', (call) => update({ input: call.arguments ?? {} }));
  app.addEventListener('toolresult', (result) => update({ status: 'ready', result: resultOf(result) }));
  app.addEventListener('toolcancelled', () => update({ status: 'cancelled' }));
  app.addEventListener('hostcontextchanged', () => update({}));
  onDidChange(view);
  app.connect().then(
    () => update(view.status === 'connecting' ? { status: 'waiting' } : {}),
    (error) => update({ status: 'error', connectionError: String(error) }),
  );
}
