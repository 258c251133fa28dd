// Finds files, exports and dependencies that nothing uses. An export that is kept on purpose says `@public`.
import type { KnipConfig } from 'knip';

/** With "!": part of what ships. A `test-…` file helps tests, and ships no more than they do. */
const shipped = (folder: string) => [`${folder}/**/*.{ts,tsx,css}!`, `!${folder}/**/{test-*,*.test}.{ts,tsx}!`];

export default (({ production }) => ({
  // Otherwise `"./*"` among a package's exports makes each of its files an entry.
  includeSubpathExports: true,
  includeEntryExports: true,
  // What is at work in its own file may be exported for a test.
  ignoreExportsUsedInFile: production,
  treatConfigHintsAsErrors: !production,
  workspaces: {
    '.': {
      entry: [
        'src/main/index.ts!',
        'src/bridge/preload.ts!',
        'src/runtime/daemon-entry.ts!',
        'src/renderer/{main.tsx,support/main.ts}!',
        'src/widget-pages/{mount-widget.tsx,styles.css}!',
        'scripts/{start,test,test-clis,bench,kit,package,render-icons}.ts',
        '{src/renderer,kit}/vite.config.ts',
        '{kit,bench/table-page}/main.tsx',
        '{bench/empty-app,e2e/electron-standin/app}/main.cjs',
        'e2e/electron-standin/app/preload.cjs',
        'e2e/bridge/{foreign,installed}-main.cjs',
        'e2e/root-chrome/updating-main.cjs',
        'e2e/widgets/outside-host/main.ts',
        'bench/loopback-routes.ts',
      ],
      project: [...shipped('src'), '{scripts,e2e,bench,kit}/**/*.{ts,tsx,mjs,cjs,css}', '*.{ts,mjs}'],
      ignoreBinaries: ['apt-get'],
    },
    'packages/*': { project: shipped('src') },
    'standins/electron': {
      entry: ['register.cjs', 'src/{index,page-world,preload-world}.ts'],
      project: ['**/*.{ts,mjs,cjs}'],
    },
    'standins/service': { entry: ['src/service.ts!'], project: shipped('src') },
    'standins/cli': { entry: ['src/fake-cli-main.ts'], project: ['**/*.ts'] },
    'screen-tests': { project: ['**/*.{ts,tsx}'] },
  },
})) satisfies KnipConfig;
