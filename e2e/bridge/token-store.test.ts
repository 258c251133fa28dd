import { existsSync, mkdirSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { launch } from '../harness/launch.ts';
import { loadKit } from './load-kit.ts';

const TOKEN = 'a-bearer-of-nora';

let dataFolder: string;
beforeEach(() => {
  dataFolder = mkdtempSync(join(tmpdir(), 'orvelle-'));
});
afterEach(() => rmSync(dataFolder, { recursive: true, force: true }));

const development = { apiUrl: 'http://127.0.0.1:9/api' };
const installed = (KEYCHAIN = 'there', DISK = 'free') => ({
  main: 'e2e/bridge/installed-main.cjs',
  env: { KEYCHAIN, DISK, DESKTOP_DISABLE_UPDATER: '1' },
});

/** One run of the application, from its start to its end. */
async function during<T>(options: Parameters<typeof launch>[0], act: (page: Page) => Promise<T>) {
  const application = await launch({ ...options, dataFolder });
  try {
    await loadKit(application.page);
    return await act(application.page);
  } finally {
    await application.close();
  }
}

const read = (page: Page) => page.evaluate(() => kit.nativeApi.auth.getToken());
const store = (page: Page) =>
  page.evaluate((token) => kit.outcome(kit.nativeApi.auth.setToken(token)), TOKEN);

it('keeps the bearer across a restart, encrypted, and forgets it when one can’t replace it', async () => {
  await during(installed(), store);
  expect(readFileSync(join(dataFolder, 'auth.json'), 'utf8')).not.toContain(TOKEN);
  expect(existsSync(join(dataFolder, 'dev-secrets.json'))).toBe(false);
  expect(await during(installed(), read)).toBe(TOKEN);

  await during(installed('none'), async (page) => {
    expect(await read(page)).toBeNull();
    expect(await store(page)).toBeUndefined();
  });
  expect(await during(installed(), read)).toBeNull();
});

it('forgets the earlier bearer on a full disk, where it can store no other', async () => {
  await during(installed(), store);
  await during(installed('there', 'full'), async (page) => {
    expect(await store(page)).toMatch(/^Error: ENOSPC/);
  });
  expect(await during(installed(), read)).toBeNull();
});

it.each(['{"authTok', '{"authToken": "bm90IG91cnM="}'])(
  'starts signed out from the store %s',
  async (content) => {
    writeFileSync(join(dataFolder, 'auth.json'), content);
    await during(installed(), async (page) => {
      expect(await read(page)).toBeNull();
      await store(page);
      expect(await read(page)).toBe(TOKEN);
    });
  },
);

it('keeps it in a file of its own in development, and says when the disk refuses', async () => {
  await during(development, store);
  await during(development, async (page) => {
    expect(await read(page)).toBe(TOKEN);
    mkdirSync(join(dataFolder, 'dev-secrets.json.tmp'));
    expect(await store(page)).toMatch(/^Error: E[A-Z]+/);
    expect(await read(page)).toBeNull();
  });
});
