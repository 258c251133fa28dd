import type { BuildOptions } from 'rolldown';

/** What the host imports on first use lies in files beside its script, unread until then. */
export const hostBundle = (input: string, dir: string, webOrigin?: string): BuildOptions => ({
  input,
  external: ['electron', '@lydell/node-pty'], // the shell gives the one at run time; the other is native
  platform: 'node',
  transform: { define: { BUILD_WEB_ORIGIN: JSON.stringify(webOrigin ?? null) } },
  output: {
    dir,
    entryFileNames: 'index.cjs',
    chunkFileNames: 'chunk-[name].cjs',
    format: 'cjs',
    dynamicImportInCjs: false, // by `require`, which the shell lets read from the package's archive
    sourcemap: true,
  },
});
