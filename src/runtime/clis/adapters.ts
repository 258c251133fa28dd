import type { DesktopCliId } from '@orvelle/agent-core-types/desktop-clis.ts';
import type { Adapter } from './adapter.ts';
import { claudeCode } from './claude-code.ts';
import { codex } from './codex.ts';
import { grok } from './grok.ts';
import { opencode } from './opencode.ts';

export const ADAPTERS: Record<DesktopCliId, Adapter> = { 'claude-code': claudeCode, codex, grok, opencode };
