import { expect, it } from 'vitest';
import { createAiPrompts } from './ai-prompts.ts';
import { product } from './product.ts';

const single = createAiPrompts({ siteName: 'Acme', multiTenant: false });

it('names the configured product and no other', () => {
  expect(Object.values(single).join()).not.toContain(product.name);
  for (const text of [single.capability, single.mcpInstructions, single.terminalPreamble]) {
    expect(text).toContain('Acme');
  }
});

it('speaks of workspaces only where there can be several', () => {
  const multi = createAiPrompts({ siteName: 'Acme', multiTenant: true });
  expect(single.mcpInstructions).toMatch(/wealth_app_links[^.]*\.$/);
  expect(multi.mcpInstructions.slice(single.mcpInstructions.length)).toMatch(/^ \S.*wealth_workspaces/);
});
