// The application, and beside it a window in which another document has come by the bridge.
const { join } = require('node:path');
const { app, BrowserWindow } = require('electron');

require(join(__dirname, '../../dist/main/index.cjs'));
app.once('web-contents-created', (_event, contents) => {
  contents.once('did-finish-load', () => {
    const preload = join(__dirname, '../../dist/main/preload.cjs');
    new BrowserWindow({ webPreferences: { preload } }).loadFile(join(__dirname, 'foreign.html'));
  });
});
