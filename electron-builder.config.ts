import { desktopConfig } from '@orvelle/config/desktop.ts';
import { product } from '@orvelle/config/product.ts';
import type { Configuration } from 'electron-builder';
import { launchAgentPlistName } from './src/main/login-items/launch-names.ts';

const { appId, productName, fileSlug, protocol, autoUpdate } = desktopConfig;

/** The program's name on Linux, in a shell and in the desktop's menu entry. */
const command = fileSlug.toLowerCase();

export default {
  appId,
  productName,
  artifactName: `${fileSlug}-\${version}-\${os}-\${arch}.\${ext}`, // the builder fills in the names in braces
  directories: { output: 'release' },
  publish: { provider: 'generic', url: autoUpdate.url },
  // electron-builder writes the scheme into the packages for macOS and Linux. Its installer for Windows
  // registers none, so there the application does it when it starts.
  protocols: { name: productName, schemes: [protocol] },

  // Only what the application needs to run. Its libraries are part of the bundles, except for the terminal's,
  // which is native. The packages named node-* hold the Node that development runs on, so they stay out.
  files: ['dist/main', 'dist/renderer', 'resources/*.png', '!**/*.map', '!node_modules/node-*/**'],
  // These files stay outside the archive: the runtime is a program of its own, and Electron would have to
  // copy a native library out of the archive to load it.
  // See https://www.electronjs.org/docs/latest/tutorial/asar-archives.
  asarUnpack: ['dist/main/daemon-entry.*', 'node_modules/@lydell/**'],
  // The notices stay outside the archive, where a person can read them.
  extraResources: [{ from: 'dist/third-party-notices.txt', to: 'third-party-notices.txt' }],
  npmRebuild: false,

  electronFuses: {
    // The agent runtime runs on the application's own executable as plain Node, and so does its
    // command that sets up a terminal.
    // See https://www.electronjs.org/docs/latest/tutorial/fuses for this and the other fuses.
    runAsNode: true,
    // The page is loaded from a file, and only with these privileges may it load its module scripts from
    // files too. See https://github.com/electron/electron/pull/40801.
    grantFileProtocolExtraPrivileges: true,
    // Nothing in the environment or on the command line may slip code into an installed application.
    enableNodeOptionsEnvironmentVariable: false,
    enableNodeCliInspectArguments: false,
    enableEmbeddedAsarIntegrityValidation: true,
    onlyLoadAppFromAsar: true,
    enableCookieEncryption: true,
    loadBrowserProcessSpecificV8Snapshot: false,
    // Setting fuses breaks the signature, and Apple Silicon starts no program without a valid one.
    // See https://github.com/electron/fuses.
    resetAdHocDarwinSignature: true,
  },

  mac: {
    category: 'public.app-category.finance',
    icon: 'resources/packaging/icon.icns',
    // People install from the dmg, and the updater from the zip.
    // See https://github.com/electron-userland/electron-builder/blob/master/packages/electron-updater/src/MacUpdater.ts.
    target: [
      { target: 'dmg', arch: ['x64', 'arm64'] },
      { target: 'zip', arch: ['x64', 'arm64'] },
    ],
    darkModeSupport: true,
    hardenedRuntime: true,
    entitlements: 'resources/packaging/entitlements.plist',
    entitlementsInherit: 'resources/packaging/entitlements.plist',
    // macOS starts the runtime at login by this description, which has to lie in the bundle.
    // See https://developer.apple.com/documentation/servicemanagement/smappservice.
    extraFiles: [
      {
        from: 'resources/packaging/launch-agent.plist',
        to: `Library/LaunchAgents/${launchAgentPlistName(appId)}`,
      },
    ],
  },
  win: {
    icon: 'resources/packaging/icon.ico',
    target: [{ target: 'nsis', arch: 'x64' }],
  },
  nsis: { include: 'resources/packaging/uninstall.nsh' },
  linux: {
    icon: 'resources/packaging/icons',
    executableName: command,
    target: [
      { target: 'AppImage', arch: 'x64' },
      { target: 'deb', arch: 'x64' },
    ],
  },
  // The default toolset makes an AppImage that needs version 2 of the FUSE library, which current systems no
  // longer have. With this one the library is built in. Its start script adds --no-sandbox by itself, but only
  // where a program may not open a user namespace, as on Ubuntu since 24.04; the deb runs sandboxed there too.
  // See https://github.com/electron-userland/electron-builder/pull/9558 and its pull request 9590.
  toolsets: { appimage: '1.0.3' },
  extraMetadata: {
    author: { name: product.name, email: product.supportEmail },
    homepage: product.webOrigin,
    // By this name a Linux desktop knows that a window belongs to the entry in its menu.
    // See https://www.electronjs.org/docs/latest/api/app#appsetdesktopnamename-linux.
    desktopName: `${command}.desktop`,
  },
} satisfies Configuration;
