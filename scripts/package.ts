import { execFileSync, spawnSync } from 'node:child_process';
import manifest from '../package.json' with { type: 'json' };
import { build } from './build.ts';
import { tool } from './tool.ts';

/** npm brings only this machine's binary of the terminal library, and a Mac packs for both its architectures. */
function installMacTerminalBinaries() {
  const version = manifest.dependencies['@lydell/node-pty'];
  const packages = ['x64', 'arm64'].map((arch) => `@lydell/node-pty-darwin-${arch}@${version}`);
  const flags = ['--no-save', '--force', '--ignore-scripts'];
  execFileSync('npm', ['install', ...flags, ...packages], { stdio: 'inherit' });
}

if (process.platform === 'darwin') installMacTerminalBinaries();
await build();
const options = ['--config', 'electron-builder.config.ts', '--publish', 'never', ...process.argv.slice(2)];
const { status } = spawnSync(process.execPath, [tool('electron-builder'), ...options], { stdio: 'inherit' });
process.exit(status ?? 1);
