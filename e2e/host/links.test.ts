// The page here comes from a development server of the test's own, which can be as slow as the test needs.
import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { expect, it, onTestFinished } from 'vitest';
import { freshDataFolder } from '../harness/host-runs.ts';
import { launchAgain } from '../harness/launch.ts';

const LISTENING_PAGE = `<script>
  const heard = [];
  api.deepLink.onLink((route) => heard.push(route));
  api.deepLink.takePending().then(({ value }) => heard.push(...value));
</script>`;

async function startWithOwnPage(...args: string[]) {
  const answer = (response: ServerResponse) =>
    response.setHeader('Content-Type', 'text/html').end(LISTENING_PAGE);
  let held: PromiseWithResolvers<ServerResponse> | undefined;
  const server = createServer(({ method, url }, response) => {
    if (url === '/away') response.writeHead(302, { Location: 'http://127.0.0.1:9/' }).end();
    else if (held && method === 'GET' && url === '/page') held.resolve(response);
    else answer(response);
  });
  await once(server.listen(0, '127.0.0.1'), 'listening');
  onTestFinished(() => server.close().closeAllConnections());

  const folder = freshDataFolder();
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/page`;
  const application = await folder.start({ env: { DESKTOP_RENDERER_URL: address }, document: '/page', args });
  return {
    ...folder,
    ...application,
    expectHeard: (...routes: string[]) =>
      expect.poll(() => application.page.evaluate('heard')).toEqual(routes),
    /** Resolves once the page is asked for again, with what lets it come. */
    async holdNextLoad() {
      held = Promise.withResolvers();
      const response = await held.promise;
      return () => answer(response);
    },
  };
}

it('delivers links of the first launch, of later ones, of the system and of the tray, each once', async () => {
  const { dataFolder, act, windows, expectHeard, read } = await startWithOwnPage(
    'orvelle://holdings/h7?record=1',
  );
  await expectHeard('/holdings/h7?record=1');

  act('window', 'minimize');
  expect(await launchAgain(dataFolder)).toBe(0);
  await expect.poll(windows).toMatchObject([{ isMinimized: false, isFocused: true }]);
  expect(read('logs/main.log')).toContain('desktop: another instance is already running; exiting this one.');

  await launchAgain(dataFolder, 'orvelle://settings');
  await expectHeard('/holdings/h7?record=1', '/settings');
  act('open-url', 'otherapp://chat');
  act('open-url', 'orvelle://spending#top');
  act('tray', ['Add what you own']);
  await expectHeard('/holdings/h7?record=1', '/settings', '/spending', '/chat?starter=own');
});

it('keeps a link that comes while the page reloads for the new page', async () => {
  const { dataFolder, page, act, windows, expectHeard, holdNextLoad } = await startWithOwnPage();
  const asked = holdNextLoad();
  const reloaded = page.reload();
  const letPageCome = await asked;
  act('window', 'minimize');
  await launchAgain(dataFolder, 'orvelle://chat');
  await expect.poll(windows).toMatchObject([{ isMinimized: false }]);
  letPageCome();
  expect((await reloaded)?.ok()).toBe(true);
  await expectHeard('/chat');
});

it('still delivers links after a navigation and a redirect that it has refused', async () => {
  const { page, act, expectHeard } = await startWithOwnPage('orvelle://first');
  const heard = ['/first'];
  for (const address of ['https://elsewhere.example/', '/away']) {
    await Promise.all([
      page.waitForEvent('requestfailed'),
      page.evaluate((url) => location.assign(url), address),
    ]);
    act('open-url', 'orvelle://chat');
    heard.push('/chat');
    await expectHeard(...heard);
  }
});

it('holds a page from the network to the policy too', async () => {
  const { page } = await startWithOwnPage();
  const violated = await page.evaluate(
    () =>
      new Promise((resolve) => {
        addEventListener('securitypolicyviolation', (event) => resolve(event.violatedDirective));
        fetch('https://elsewhere.example/').catch(() => {});
      }),
  );
  expect(violated).toBe('connect-src');
});
