import { spawnSync } from 'node:child_process';
import { build } from './build.ts';
import { tool } from './tool.ts';

await build();
const options = ['--config', 'electron-builder.config.ts', '--publish', 'never', ...process.argv.slice(2)];
const { status } = spawnSync(process.execPath, [tool('electron-builder'), ...options], { stdio: 'inherit' });
process.exit(status ?? 1);
