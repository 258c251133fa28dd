import './data-folder.ts';
import { app } from 'electron';
import { registerIpcHandlers } from './bridge/register.ts';
import { createMainWindow } from './main-window.ts';

app.on('window-all-closed', () => app.quit());

app
  .whenReady()
  .then(() => {
    registerIpcHandlers();
    return createMainWindow();
  })
  .catch((error) => {
    console.error('desktop app failed to start', error);
    app.exit(1);
  });
