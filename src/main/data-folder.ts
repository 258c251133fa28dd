// Imported first: stores and locks open their files while later modules load.
import { join } from 'node:path';
import { product } from '@orvelle/config/product.ts';
import { app } from 'electron';

/** An unpackaged copy keeps a folder of its own, so that it never meets the installed one's books and locks. */
if (!app.isPackaged && !app.commandLine.hasSwitch('user-data-dir')) {
  app.setPath('userData', join(app.getPath('appData'), `${product.appId}.dev`));
}
app.setName(product.name);
