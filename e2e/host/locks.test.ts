import { writeFileSync } from 'node:fs';
import { pathToFileURL } from 'node:url';
import { expect, it, onTestFinished } from 'vitest';
import { freshDataFolder } from '../harness/host-runs.ts';
import { setStage } from '../harness/launch-signed-in.ts';

it('keeps the page on its own document, and sends web addresses to the browser', async () => {
  const { start, file } = freshDataFolder();
  writeFileSync(file('planted.html'), '<h1>Planted</h1>');
  const planted = pathToFileURL(file('planted.html')).href;
  const { page, records, windows } = await start();
  await page.evaluate('window.isSameDocument = true');

  for (const address of ['https://elsewhere.example/', planted]) {
    await Promise.all([
      page.waitForEvent('requestfailed'),
      page.evaluate((url) => location.assign(url), address),
    ]);
  }
  for (const address of [planted, 'https://help.example/'])
    await page.evaluate((url) => void open(url), address);

  await expect
    .poll(() => records.filter(({ what }) => what === 'open'))
    .toEqual([{ what: 'open', detail: 'https://help.example/' }]);
  expect(await windows()).toHaveLength(1);
  expect(await page.evaluate('window.isSameDocument')).toBe(true);

  // The page may load its own document again, as the screen after a fatal error does.
  await Promise.all([page.waitForEvent('load'), page.evaluate('setTimeout(() => location.reload())')]);
  expect(await page.evaluate('window.isSameDocument')).toBeUndefined();

  // Electron doesn't ask the host before it opens this address, so the host leads the window back afterwards.
  // See https://github.com/electron/electron/issues/21136.
  const own = page.url();
  await Promise.all([
    page.waitForURL('about:blank', { waitUntil: 'commit' }),
    page.evaluate('setTimeout(() => location.assign("about:blank"))'),
  ]);
  await page.getByRole('heading').waitFor();
  expect(page.url()).toBe(own);
});

it('lets the page read and run no file outside its own folder', async () => {
  const { start, file } = freshDataFolder();
  writeFileSync(file('planted.js'), 'self.isPlanted = true; self.postMessage(1);');
  const { page } = await start();
  const outcomesFor = (url: string) =>
    page.evaluate(async (url) => {
      const ended = (target: EventTarget) =>
        new Promise((resolve) => {
          for (const name of ['load', 'error']) target.addEventListener(name, () => resolve(name === 'load'));
        });
      const request = new XMLHttpRequest();
      request.open('GET', url);
      request.send();
      const script = Object.assign(document.createElement('script'), { src: url, type: 'module' });
      const succeeds = (attempt: Promise<unknown>) => attempt.then(Boolean, () => false);
      return Promise.all([ended(request), succeeds(fetch(url)), ended(document.head.appendChild(script))]);
    }, url);

  const ownScript = await page.evaluate(() => document.querySelector<HTMLScriptElement>('script[src]')!.src);
  expect(await outcomesFor(ownScript)).toEqual([true, true, true]);
  const planted = pathToFileURL(file('planted.js')).href;
  for (const url of [planted, '../main/preload.cjs'])
    expect(await outcomesFor(url), url).toEqual([false, false, false]);
  expect(await page.evaluate('self.isPlanted')).toBeUndefined();

  const startWorker = (url: string) =>
    new Promise((resolve) => {
      const worker = new Worker(url);
      worker.onmessage = () => resolve('it runs');
      worker.onerror = () => resolve('refused');
    });
  expect(await page.evaluate(startWorker, planted)).toBe('refused');
});

it('loads its page without an error, under a policy that lets no script reach the network', async () => {
  const { service, close } = await setStage();
  onTestFinished(close);
  const { page } = await freshDataFolder().start({ service });
  await page.getByRole('heading').waitFor();
  const errors: string[] = [];
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()));
  page.on('pageerror', (error) => errors.push(error.message));
  await page.reload();
  await page.getByRole('heading').waitFor();
  expect(errors).toEqual([]);

  const reach = (url: string) =>
    fetch(url, { mode: 'no-cors' }).then(
      () => 'reached',
      () => 'refused',
    );
  expect(await page.evaluate(reach, service.origin)).toBe('refused');
});

it('grants the page nothing but writing to the clipboard', async () => {
  const { page } = await freshDataFolder().start();
  const names = ['clipboard-write', 'clipboard-read', 'notifications', 'camera', 'microphone', 'geolocation'];
  const states = await page.evaluate(
    (names) =>
      Promise.all(
        names.map(
          async (name) => (await navigator.permissions.query({ name } as PermissionDescriptor)).state,
        ),
      ),
    names,
  );
  expect(states).toEqual(['granted', 'denied', 'denied', 'denied', 'denied', 'denied']);
});

it('refuses the support window where no provider is configured', async () => {
  const { page, windows } = await freshDataFolder().start();
  expect(await page.evaluate('api.support.open(null)')).toMatchObject({
    error: { message: 'support:open is not available in this build' },
  });
  expect(await windows()).toHaveLength(1);
});
