import { desktopConfig } from '@orvelle/config/desktop.ts';
import { product } from '@orvelle/config/product.ts';
import type { Configuration } from 'electron-builder';
import { launchAgentPlistName } from './src/main/login-items/launch-names.ts';

const { appId, productName, fileSlug, protocol, autoUpdate } = desktopConfig;

/** What a shell and the desktop's menu call the application on Linux. */
const command = fileSlug.toLowerCase();

export default {
  appId,
  productName,
  artifactName: `${fileSlug}-\${version}-\${os}-\${arch}.\${ext}`, // the builder fills in the rest
  directories: { output: 'release' },
  publish: { provider: 'generic', url: autoUpdate.url },
  // Windows has no place for this in a package: there the application registers its scheme when it starts.
  protocols: { name: productName, schemes: [protocol] },

  // Only what runs. Libraries are part of the bundles, but for the terminal's, which is native.
  // The packages named node-* are the Node that development runs on.
  files: ['dist/main', 'dist/renderer', 'resources/*.png', '!**/*.map', '!node_modules/node-*/**'],
  // Neither plain Node nor the system can read from the archive.
  asarUnpack: ['dist/main/daemon-entry.*', 'node_modules/@lydell/**'],
  // Beside the shell's own, where a person can read them.
  extraResources: [{ from: 'dist/third-party-notices.txt', to: 'third-party-notices.txt' }],
  npmRebuild: false,

  electronFuses: {
    // The local agent runtime and the terminals run on the application's own executable.
    runAsNode: true,
    // Module scripts, and with them our page, load from a file only with these.
    grantFileProtocolExtraPrivileges: true,
    // Nothing in the environment or on the command line may slip code into an installed application.
    enableNodeOptionsEnvironmentVariable: false,
    enableNodeCliInspectArguments: false,
    enableEmbeddedAsarIntegrityValidation: true,
    onlyLoadAppFromAsar: true,
    enableCookieEncryption: true,
    loadBrowserProcessSpecificV8Snapshot: false,
    // Setting fuses breaks the signature, and Apple Silicon kills a program that has no valid one.
    resetAdHocDarwinSignature: true,
  },

  mac: {
    category: 'public.app-category.finance',
    icon: 'resources/packaging/icon.icns',
    // An update is applied from the zip, the dmg is for people.
    target: [
      { target: 'dmg', arch: ['x64', 'arm64'] },
      { target: 'zip', arch: ['x64', 'arm64'] },
    ],
    darkModeSupport: true,
    hardenedRuntime: true,
    entitlements: 'resources/packaging/entitlements.plist',
    entitlementsInherit: 'resources/packaging/entitlements.plist',
    // The system starts the runtime at login only from a description that it finds there.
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
  // Left out, its entry in the desktop's menu would switch the sandbox off.
  appImage: { executableArgs: [] },
  extraMetadata: {
    author: { name: product.name, email: product.supportEmail },
    homepage: product.webOrigin,
    // By this name a Linux desktop knows that a window belongs to the entry in its menu.
    desktopName: `${command}.desktop`,
  },
} satisfies Configuration;
