import { expect, it } from 'vitest';
import { CliModelInfo, ConnectResult, DOCUMENT_GATE, IMAGE_GATE, RunEventFrame } from './wire.ts';

it('drops a bad report of a CLI and keeps the rest', () => {
  const good = { toolId: 'unheard-of', authHealth: 'healthy' };
  const connections = [
    good,
    { ...good, toolId: 'a'.repeat(300) },
    { ...good, unavailableReason: '' },
    'codex',
  ];
  expect(ConnectResult.parse({ toolId: 'codex', status: 'connected', connections }).connections).toEqual([
    good,
  ]);
});

it.each([
  [{ effortLevels: Array(16).fill('a'.repeat(32)), contextWindow: 10_000_000 }, true],
  [{ effortLevels: Array(17).fill('low') }, false],
  [{ defaultEffort: '💶'.repeat(17) }, false],
  [{ contextWindow: 10_000_001 }, false],
])('bounds a model: case %#', (fields, passes) => {
  expect(CliModelInfo.safeParse({ id: 'm', name: 'M', ...fields }).success).toBe(passes);
});

it('passes an event through whole, and drops what else it does not know', () => {
  const frame = { type: 'run.event', runId: 'r', event: { type: 'novel', more: 1 } };
  expect(RunEventFrame.parse({ ...frame, extra: 1 })).toEqual(frame);
  expect(RunEventFrame.safeParse({ ...frame, event: { text: 'a' } }).success).toBe(false);
});

it('lets an attachment through from its CLI’s version on', () => {
  expect([7, 8].map((version) => IMAGE_GATE.accepts('codex', version))).toEqual([false, true]);
  expect(['codex', 'constructor'].map((cli) => DOCUMENT_GATE.accepts(cli, 99))).toEqual([false, false]);
});
