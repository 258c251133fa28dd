const MCP_PREFIX = 'mcp__';

/** A tool's name without the "mcp__<server>__" that it gets when a coding CLI reaches it over MCP. */
export function displayToolName(name: string): string {
  if (!name.startsWith(MCP_PREFIX)) return name;
  return name.split('__').slice(2).join('__') || name;
}

/** The form under which every table of tools knows a tool, whichever lane reported it. */
export const normalizeToolKey = (name: string) => displayToolName(name).trim().toLowerCase();
