import { spawnSync } from 'node:child_process';
import { accessSync, constants, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';

const NAMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome'];
const APPLICATIONS = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
];
const DEBIAN_PACKAGES = [
  'chromium',
  'fonts-inter',
  'fonts-liberation',
  'fonts-noto-color-emoji',
  'fonts-noto-cjk',
];

/** The browser that a setting names, else one found on this machine. */
export function findChromium() {
  if (process.env.CHROMIUM_PATH) return process.env.CHROMIUM_PATH;
  const folders = (process.env.PATH ?? '').split(delimiter);
  const places = NAMES.flatMap((name) => folders.map((folder) => join(folder, name)));
  return [...places, ...APPLICATIONS].find(canRun);
}

/** Debian's packages bring it to root; everyone else is told what to install. */
export function installChromium(stop) {
  if (isDebian() && process.getuid?.() === 0) {
    console.log('Installing Chromium and fonts …');
    apt('update');
    apt('install', '--yes', '--no-install-recommends', ...DEBIAN_PACKAGES);
  }
  const hint = isDebian() ? 'sudo apt-get install chromium' : 'your system’s packages have it';
  return findChromium() ?? stop(`Chromium is missing: install it (${hint}) or name yours in CHROMIUM_PATH.`);
}

function apt(...args) {
  spawnSync('apt-get', ['-qq', '-o', 'DPkg::Lock::Timeout=300', ...args], {
    stdio: ['ignore', 'ignore', 'inherit'],
    env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
  });
}

function canRun(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}

function isDebian() {
  try {
    return /^ID=debian$/m.test(readFileSync('/etc/os-release', 'utf8'));
  } catch {
    return false;
  }
}
