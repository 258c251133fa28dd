import './data-folder.ts';
import { app } from 'electron';
import { registerBridge } from './bridge/register.ts';
import { createMainWindow } from './main-window.ts';

app.on('window-all-closed', () => app.quit());

app
  .whenReady()
  .then(() => {
    registerBridge();
    return createMainWindow();
  })
  .catch((error) => {
    console.error('desktop app failed to start', error);
    app.exit(1);
  });
