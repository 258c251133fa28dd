import { cpSync } from 'node:fs';
import { join } from 'node:path';
import { build, type Plugin } from 'vite';

const root = join(import.meta.dirname, '../..');
const FOLDER = '.data/with-projects';

const projectsOn: Plugin = {
  name: 'projects-on',
  enforce: 'pre',
  transform: (code, file) =>
    file.endsWith('/app-config.ts') ? code.replace(/(projects: \{\s*enabled: )false/, '$1true') : null,
};

/** Projects ship switched off. Builds the page with them on, beside a copy of the host, and answers that host. */
export async function buildWithProjects(): Promise<string> {
  for (const part of ['dist/main', 'resources'])
    cpSync(join(root, part), join(root, FOLDER, part), { recursive: true });
  await build({
    configFile: join(root, 'src/renderer/vite.config.ts'),
    logLevel: 'error',
    plugins: [projectsOn],
    build: { outDir: join(root, FOLDER, 'dist/renderer') },
  });
  return join(FOLDER, 'dist/main/index.cjs');
}
