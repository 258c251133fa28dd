// Shows a widget as an outside assistant does, with the MCP library for such hosts. The test provides
// the connection to the tools.
import { AppBridge, PostMessageTransport } from '@modelcontextprotocol/ext-apps/app-bridge';
import type { CallToolRequest, CallToolResult } from '@modelcontextprotocol/sdk/types.js';

declare global {
  interface Window {
    callTool(call: CallToolRequest['params']): Promise<CallToolResult>;
    linkWasOpened(url: string): Promise<void>;
    /** Resolves once the page has connected. A host may pass on no calls of its widgets. */
    showWidget(html: string, passesCallsOn?: boolean): Promise<void>;
    hostBridge: AppBridge;
  }
}

window.showWidget = async (html, passesCallsOn = true) => {
  const frame = Object.assign(document.createElement('iframe'), { title: 'Widget', width: '640' });
  frame.sandbox.add('allow-scripts');
  frame.style.border = 'none';
  document.body.replaceChildren(frame);

  const capabilities = { openLinks: {}, ...(passesCallsOn && { serverTools: {} }) };
  const bridge = new AppBridge(null, { name: 'test', version: '1' }, capabilities);
  if (passesCallsOn) bridge.oncalltool = (call) => window.callTool(call);
  bridge.onopenlink = ({ url }) => window.linkWasOpened(url).then(() => ({}));
  bridge.addEventListener('sizechange', ({ height }) => frame.setAttribute('height', String(height)));
  const connected = new Promise((resolve) => bridge.addEventListener('initialized', resolve));
  await bridge.connect(new PostMessageTransport(frame.contentWindow!, frame.contentWindow!));
  window.hostBridge = bridge;
  frame.srcdoc = html;
  await connected;
};
