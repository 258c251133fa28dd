// The application as it runs once installed, on a machine with or without a keychain.
const { join } = require('node:path');
const { app, safeStorage } = require('electron');

app.isPackaged = true;
if (process.env.KEYCHAIN === 'none') safeStorage.isEncryptionAvailable = () => false;
require(join(__dirname, '../../dist/main/index.cjs'));
