import { expect, it } from 'vitest';
import { displayToolName } from './tool-name.ts';
import { toolRefreshDomain } from './tool-refresh.ts';

it.each([
  ['mcp__agent__create_automation', 'create_automation'],
  ['mcp__agent__a__b', 'a__b'],
  ['mcp__agent', 'mcp__agent'],
  ['mcp__', 'mcp__'],
  ['a__b__c', 'a__b__c'],
])('%s is shown as %s', (name, expected) => {
  expect(displayToolName(name)).toBe(expected);
});

it.each([
  ['mcp__agent__create_automation', 'automations'],
  [' Wealth_Upsert ', 'wealth'],
  ['wealth_categorize', 'wealth'],
  ['mcp__orvelle__wealth_confirm', 'wealth'],
  ['wealth_portfolio', null],
  [' mcp__agent__wealth_upsert', null],
  ['MCP__agent__wealth_upsert', null],
  ['constructor', null],
])('%j changes %s', (name, expected) => {
  expect(toolRefreshDomain(name)).toBe(expected);
});
