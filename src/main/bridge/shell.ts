import { isHttpUrl } from '@orvelle/utils/http-url.ts';
import { shell } from 'electron';
import { handle } from './handle.ts';

export function registerShellHandlers() {
  handle(
    'shell:open-external',
    ([url], label) => {
      if (!isHttpUrl(url)) throw new Error(`${label} requires an http(s) URL`);
      return url;
    },
    (url) => shell.openExternal(url),
  );
}
