import { cpSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { build, type Plugin } from 'vite';
import { buildHost } from '../harness/build-host.ts';

const root = join(import.meta.dirname, '../..');
const FOLDER = '.data/switched-on';

const projectsOn: Plugin = {
  name: 'projects-on',
  enforce: 'pre',
  transform: (code, file) =>
    file.endsWith('/app-config.ts') ? code.replace(/(projects: \{\s*enabled: )false/, '$1true') : null,
};

const minutesOn: Plugin = {
  name: 'minutes-on',
  enforce: 'pre',
  transform: (code, file) =>
    file.endsWith('/app-config.ts') ? code.replace(/(userAutomations: )false/, '$1true') : null,
};

const ownersOn: Plugin = {
  name: 'owners-on',
  enforce: 'pre',
  transform: (code, file) =>
    file.endsWith('/config/src/wealth.ts') ? code.replace(/(owners: )false/, '$1true') : null,
};

const TASKS = [
  { id: 'digest', label: 'Weekly digest', description: 'Sums up what has changed.' },
  { id: 'sorting', label: 'Sort receipts', surfaces: ['desktop'] },
  { id: 'elsewhere', label: 'On the web', surfaces: ['web'] },
];

const tasksOn: Plugin = {
  name: 'tasks-on',
  enforce: 'pre',
  transform: (code, file) =>
    file.endsWith('/ai-tasks.ts') ? code.replace('= [];', `= ${JSON.stringify(TASKS)};`) : null,
};

/** Projects ship switched off. Builds the page and the host with them on, and answers that host. */
export async function buildSwitchedOn(): Promise<string> {
  for (const part of ['resources', 'package.json'])
    cpSync(join(root, part), join(root, FOLDER, part), { recursive: true });
  const host = await buildHost({ projects: true, background: true });
  cpSync(dirname(host.main), join(root, FOLDER, 'dist/main'), { recursive: true });
  host.remove();
  await build({
    configFile: join(root, 'src/renderer/vite.config.ts'),
    logLevel: 'error',
    plugins: [projectsOn, minutesOn, ownersOn, tasksOn],
    build: { outDir: join(root, FOLDER, 'dist/renderer') },
  });
  return join(FOLDER, 'dist/main/index.cjs');
}
