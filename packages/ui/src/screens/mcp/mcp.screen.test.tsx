import { openScreen } from '@orvelle/screen-tests/open-screen.tsx';
import { within } from '@testing-library/react';
import { expect, it } from 'vitest';

it('copies the address, and for each agent a text that it can read', async () => {
  const { main, user } = await openScreen('/settings/mcp');
  async function copied(button: HTMLElement) {
    await user.click(button);
    return navigator.clipboard.readText();
  }
  const url = await copied((await main.findAllByRole('button', { name: 'Copy' }))[0]!);
  expect(url).toMatch(/^https?:\/\/[^/]+\/api\/mcp$/);

  for (const [name, text] of [
    ['Claude Code', `claude mcp add --transport http --scope user orvelle ${url}\nclaude mcp login orvelle`],
    ['Codex', `codex mcp add orvelle --url ${url}`],
    ['Cursor', `{\n  "mcpServers": {\n    "orvelle": {\n      "url": "${url}"\n    }\n  }\n}`],
    ['Hermes', `hermes mcp add orvelle --url ${url} --auth oauth`],
    [
      'OpenClaw',
      `openclaw mcp add orvelle --url ${url} --transport streamable-http --auth oauth\nopenclaw mcp login orvelle`,
    ],
  ]) {
    await user.click(main.getByRole('tab', { name }));
    const panel = within(await main.findByRole('tabpanel', { name }));
    expect(await copied(panel.getByRole('button', { name: 'Copy' }))).toBe(text);
  }
});
