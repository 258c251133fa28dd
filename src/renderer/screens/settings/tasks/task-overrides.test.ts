import { expect, it, vi } from 'vitest';
import { applyTaskOverride, createTaskOverrides, type TaskOverrides } from './task-overrides.ts';

const CODEX = { modelKey: 'codex@local' };
const READ = { old: { effort: 'high' } };

it.each([
  [{ ...CODEX, effort: 'default' }, { old: CODEX }],
  [{ ...CODEX, effort: 'xhigh' }, { old: { ...CODEX, effort: 'xhigh' } }],
  [{ effort: 'low' }, {}],
])('%o replaces the entry whole', (next, expected) => {
  expect(applyTaskOverride(READ, 'old', next)).toEqual(expected);
});

it('writes nothing over a document that it has not read', async () => {
  const save = vi.fn();
  expect(await createTaskOverrides(null, save).set('a', CODEX)).toBeNull();
  expect(save).not.toHaveBeenCalled();
});

it.each([
  { lands: [true, true], shown: ['old', 'a', 'b'] },
  { lands: [false, true], shown: ['old', 'a', 'b'] },
  { lands: [true, false], shown: ['old', 'a'] },
  { lands: [false, false], shown: ['old'] },
])('sends two quick edits in order, and after $lands shows what is stored', async ({ lands, shown }) => {
  const writes: (PromiseWithResolvers<void> & { sent: TaskOverrides })[] = [];
  const { store, set } = createTaskOverrides(READ, (sent) => {
    const write = { ...Promise.withResolvers<void>(), sent };
    writes.push(write);
    return write.promise;
  });
  const answers = Promise.all([set('a', CODEX), set('b', CODEX)]);

  for (const [index, hasLanded] of lands.entries()) {
    await vi.waitFor(() => expect(writes).toHaveLength(index + 1), { interval: 1 });
    writes[index]?.[hasLanded ? 'resolve' : 'reject']();
  }
  expect(await answers).toEqual(lands);
  expect(writes[1]?.sent).toEqual({ ...READ, a: CODEX, b: CODEX });
  expect(Object.keys(store.getState().overrides ?? {})).toEqual(shown);
});
