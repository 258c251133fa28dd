import { cursorDeeplink } from '@orvelle/utils/mcp-connect.ts';

export interface McpClientSnippet {
  id: string;
  label: string;
  /** Commands for a terminal, one a line, or a block for `file`. */
  kind: 'command' | 'config';
  file?: string;
  snippet: string;
  deeplink?: string;
}

/**
 * No snippet holds a key: each of these clients signs in through the browser. Codex and Hermes begin that with the
 * first command, Claude Code and OpenClaw only when they are told to.
 */
export const mcpClientSnippets = (url: string, name: string): McpClientSnippet[] => [
  {
    id: 'claude-code',
    label: 'Claude Code',
    kind: 'command',
    // Otherwise the service would be known in the current folder only.
    snippet: `claude mcp add --transport http --scope user ${name} ${url}\nclaude mcp login ${name}`,
  },
  {
    id: 'codex',
    label: 'Codex',
    kind: 'command',
    snippet: `codex mcp add ${name} --url ${url}`,
  },
  {
    id: 'cursor',
    label: 'Cursor',
    kind: 'config',
    file: '~/.cursor/mcp.json',
    snippet: JSON.stringify({ mcpServers: { [name]: { url } } }, null, 2),
    deeplink: cursorDeeplink(name, url),
  },
  {
    id: 'hermes',
    label: 'Hermes',
    kind: 'command',
    snippet: `hermes mcp add ${name} --url ${url} --auth oauth`,
  },
  {
    id: 'openclaw',
    label: 'OpenClaw',
    kind: 'command',
    snippet: `openclaw mcp add ${name} --url ${url} --transport streamable-http --auth oauth\nopenclaw mcp login ${name}`,
  },
];
