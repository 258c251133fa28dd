import { writeFileSync } from 'node:fs';
import { relative } from 'node:path';
import { app, beforeReady } from './app/app.ts';
import { Session } from './browser/session.ts';
import type { WebContents } from './browser/web-contents.ts';
import { nativeTheme } from './desktop/native-theme.ts';
import { screen } from './desktop/screen.ts';
import { isApplication } from './run-mode.ts';

/**
 * Once it is ready, an application may ask for the screens and the theme, and gets them synchronously. Only
 * the browser knows them, so it is started before. The first page that it brings is kept for the
 * application's first window.
 */
async function startBrowser() {
  const { pipe, firstPage } = Session.fromPartition('').chromium;
  const { sessionId } = await firstPage;
  // Chromium tells this only once its graphics process has started, for which no window has to wait.
  pipe.send('SystemInfo.getInfo').then(
    ({ gpu }) => app.onGraphics(gpu.featureStatus),
    () => {},
  );
  const isDark = { expression: `matchMedia('(prefers-color-scheme: dark)').matches`, returnByValue: true };
  const [version, screens, theme] = await Promise.all([
    pipe.send('Browser.getVersion'),
    pipe.send('Emulation.getScreenInfos', {}, sessionId),
    pipe.send('Runtime.evaluate', isDark, sessionId),
  ]);
  Object.assign(process.versions, { chrome: version.product.split('/')[1] });
  screen.setDisplays(screens.screenInfos);
  nativeTheme.onSystemTheme(theme.result.value);
}

/** Draws the first screen, for machines on which no window can be seen. It is there once it has a title. */
async function drawFirstScreen(page: WebContents, picture: string) {
  await page.executeJavaScript(`new Promise((settle) => {
    const look = () => (document.querySelector('h1') ? settle() : setTimeout(look, 100));
    look();
  })`);
  const drawn = (await page.capturePage()).toPNG();
  try {
    writeFileSync(picture, drawn);
    console.log(`It runs unseen. Its first screen: ${relative(process.cwd(), picture)}. Ctrl+C ends it.`);
  } catch (error) {
    console.log(`It runs unseen, without a picture: ${(error as Error).message}. Ctrl+C ends it.`);
  }
}

if (isApplication) beforeReady(startBrowser);
const picture = process.env.STANDIN_PICTURE;
if (picture) {
  app.once('web-contents-created', (_event, page: WebContents) => {
    // The application may end before that.
    page.once('did-finish-load', () => drawFirstScreen(page, picture).catch(() => {}));
  });
}
