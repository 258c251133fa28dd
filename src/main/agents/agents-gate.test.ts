import { config } from '@orvelle/config/app-config.ts';
import { desktopConfig } from '@orvelle/config/desktop.ts';
import { afterEach, expect, it, vi } from 'vitest';
import {
  AgentsDisabledError,
  ProjectsDisabledError,
  requireAgentsEnabled,
  requireProjectsEnabled,
} from './agents-gate.ts';

afterEach(() => vi.restoreAllMocks());

it.each([
  ['agents', desktopConfig.agents, requireAgentsEnabled, AgentsDisabledError],
  ['projects', config.projects, requireProjectsEnabled, ProjectsDisabledError],
])('reads the switch of %s at every check', (_name, block: { enabled: boolean }, check, refusal) => {
  const enabled = vi.spyOn(block, 'enabled', 'get');
  enabled.mockReturnValue(true);
  expect(check).not.toThrow();
  enabled.mockReturnValue(false);
  expect(check).toThrow(refusal);
});
