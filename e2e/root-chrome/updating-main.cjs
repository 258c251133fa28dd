// The application, with a test in the place of the updater: a link "downloaded:<version>" ends a download.
const { join } = require('node:path');
const { app, BrowserWindow } = require('electron');

app.on('open-url', (_event, link) => {
  for (const { webContents } of BrowserWindow.getAllWindows()) {
    webContents.send('updater:update-available', new URL(link).pathname);
  }
});
// One has ended before the page has drawn anything.
app.once('web-contents-created', (_event, page) =>
  page.once('dom-ready', () => page.send('updater:update-available', '1.36.0')),
);
require(join(__dirname, '../../dist/main/index.cjs'));
