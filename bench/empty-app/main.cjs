const { join } = require('node:path');
const { app, BrowserWindow } = require('electron');

app
  .whenReady()
  .then(() => new BrowserWindow({ width: 1280, height: 820 }).loadFile(join(__dirname, 'empty.html')));
