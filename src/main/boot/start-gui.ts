import { app } from 'electron';
import { deepLinkFromArgv, parseDeepLink } from '../deep-links/deep-link.ts';
import { routeDeepLink } from '../deep-links/deep-link-router.ts';
import { log } from '../log.ts';
import { mainConfig } from '../main-config.ts';

/** The windowed boot. Returns at once; the rest runs when Electron is ready. */
export function startGui() {
  if (!app.requestSingleInstanceLock()) {
    log.info('desktop: another instance is already running; exiting this one.');
    app.quit();
    return;
  }
  if (!app.isPackaged) endWithStarter();

  const { protocol } = mainConfig;
  app.on('second-instance', (_event, argv) => routeDeepLink(deepLinkFromArgv(argv, protocol)));
  app.on('open-url', (event, url) => {
    event.preventDefault();
    routeDeepLink(parseDeepLink(url, protocol));
  });
  app.on('child-process-gone', (_event, { type, reason, exitCode }) =>
    log.error('child process gone', { type, reason, exitCode }),
  );

  // Most of the host loads only now, while Electron starts. A launch that
  // just hands over its link never loads it.
  import('./open-application.ts')
    .then(async ({ prepareApplication, openApplication }) => {
      prepareApplication();
      await app.whenReady();
      openApplication();
    })
    .catch((error) => {
      log.error('desktop app failed to start', error);
      app.quit();
    });
}

/**
 * `npm start` runs the service too. When it was killed, a window that stayed would have no service, and would
 * keep the next start from opening one.
 */
function endWithStarter() {
  const starter = process.ppid;
  setInterval(() => process.ppid !== starter && app.exit(), 1_000).unref();
}
