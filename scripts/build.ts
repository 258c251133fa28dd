import { build as bundle } from 'rolldown';
import { build as buildPage } from 'vite';

const root = new URL('..', import.meta.url).pathname;

/** Each bundle of the host's side. The shell gives `electron` at run time, so it stays outside. */
const bundles = [
  { input: 'src/main/index.ts', file: 'dist/main/index.cjs', platform: 'node', format: 'cjs' },
  { input: 'src/bridge/preload.ts', file: 'dist/main/preload.cjs', platform: 'browser', format: 'cjs' },
  {
    input: 'standins/electron/src/index.ts',
    file: 'dist/electron-standin/index.cjs',
    platform: 'node',
    format: 'cjs',
  },
  ...(['page-world', 'preload-world'] as const).map((world) => ({
    input: `standins/electron/src/${world}.ts`,
    file: `dist/electron-standin/${world}.js`,
    platform: 'browser' as const,
    format: 'iife' as const,
  })),
] as const;

export async function build() {
  await Promise.all([
    ...bundles.map(({ input, file, platform, format }) =>
      bundle({
        cwd: root,
        input,
        platform,
        external: ['electron'],
        output: { file, format, sourcemap: true },
      }),
    ),
    buildPage({ configFile: `${root}src/renderer/vite.config.ts`, logLevel: 'warn' }),
  ]);
}

if (import.meta.main) await build();
