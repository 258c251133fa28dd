import { expect, it } from 'vitest';
import { executeRelocationPlan, planHostRelocation, type RelocationHost } from './host-relocation.ts';

const TARGET = 'D:\\data\\runtime-host\\1.2.3';

function machine(overrides: Partial<RelocationHost> = {}) {
  const files = new Set(['C:\\app\\App.exe', 'C:\\app\\icudtl.dat']);
  const host: RelocationHost = {
    platform: 'win32',
    appDir: 'C:\\app',
    execPath: 'C:\\app\\App.exe',
    userData: 'D:\\data',
    version: '1.2.3',
    exists: (path) => files.has(path),
    mkdir() {},
    copyFile: (_from, to) => files.add(to),
    rename: (from, to) => files.delete(from) && files.add(to),
    remove: (path) => files.delete(path),
    ...overrides,
  };
  return { host, files, copied: () => [...files].slice(2) };
}

it.each<[Partial<RelocationHost>, boolean, string]>([
  [{ platform: 'darwin' }, true, 'not-windows'],
  [{}, false, 'background-disabled'],
  [{ execPath: 'C:\\app\\' }, true, 'source-missing'],
])('stays where it is with %j, background %s', (overrides, background, reason) => {
  const { host } = machine(overrides);
  const { execPath } = host;
  expect(planHostRelocation(host, { background })).toEqual({ reason, execPath, directories: [], copies: [] });
});

it('trusts no copy that was cut short, and makes each only once', () => {
  const { host, files, copied } = machine();
  const plan = planHostRelocation(host, { background: true });
  function copyFile(_from: string, to: string) {
    files.add(to);
    throw new Error('disk full');
  }
  expect(() => executeRelocationPlan(plan, { ...host, copyFile })).toThrow('disk full');
  expect(copied()).not.toContain(plan.execPath);

  expect(executeRelocationPlan(plan, host)).toBe(`${TARGET}\\App.exe`);
  expect(copied()).toEqual([`${TARGET}\\App.exe`, `${TARGET}\\icudtl.dat`]);
  expect(executeRelocationPlan(plan, { ...host, copyFile })).toBe(plan.execPath);
});
