// The application as it runs once installed, on a machine with or without a keychain and room on its disk.
const fs = require('node:fs');
const { join } = require('node:path');
const { app, safeStorage } = require('electron');

app.isPackaged = true;
if (process.env.KEYCHAIN === 'none') safeStorage.isEncryptionAvailable = () => false;
if (process.env.DISK === 'full') {
  const { openSync } = fs;
  fs.openSync = (path, ...rest) => {
    if (!/auth\.json./.test(path)) return openSync(path, ...rest); // a store is written beside its file, then renamed
    throw Object.assign(new Error('ENOSPC: no space left on device'), { code: 'ENOSPC' });
  };
}
require(join(__dirname, '../../dist/main/index.cjs'));
