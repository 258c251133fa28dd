// The application, with a test in the place of the updater: a link "downloaded:<version>" ends a download.
const { join } = require('node:path');
const { app, BrowserWindow } = require('electron');

app.on('open-url', (_event, link) => {
  for (const { webContents } of BrowserWindow.getAllWindows()) {
    webContents.send('updater:update-available', new URL(link).pathname);
  }
});
require(join(__dirname, '../../dist/main/index.cjs'));
