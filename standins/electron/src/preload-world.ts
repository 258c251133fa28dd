// Runs in the isolated world, before the preload script, which gets `preloadRequire` as its require.
import { connect, deliver, ipcRenderer } from './page/ipc-renderer.ts';
import { link } from './page/link.ts';
import { watchWindow } from './page/page-events.ts';

const scope = globalThis as any;
connect(scope.standinPost); // this world's binding; the page's world has none
delete scope.standinPost;

const port = document.createElement('i'); // never part of the document, so the page can't find it
document.dispatchEvent(new MouseEvent('standin:hello', { relatedTarget: port }));
const expose = link(port, 'preload', 'page');

scope.preloadRequire = (name: string) => {
  if (name !== 'electron') throw new Error(`module not found: ${name}`); // bundle it into the preload script
  return {
    ipcRenderer,
    contextBridge: { exposeInMainWorld: (key: string, api: unknown) => void expose(key, api) },
  };
};

// The host lays many bytes in a file and gives that to this input, which is ten times as fast as a text over the pipe and
// asks no leave of the page's Content-Security-Policy. Messages keep their order while one is being read.
const input = Object.assign(document.createElement('input'), { type: 'file' });
scope.standinInput = input;
let line = Promise.resolve();
let waiting = 0;
scope.standinReceive = (text: string, hasFile: boolean) => {
  const bytes = hasFile ? input.files![0]!.arrayBuffer() : undefined;
  if (!bytes && waiting === 0) return deliver(text);
  waiting++;
  line = line
    .then(async () => deliver(text, await bytes))
    .catch(reportError)
    .finally(() => {
      waiting--;
    });
  return line;
};

watchWindow();
