import { isHttpUrl } from '@orvelle/utils/http-url.ts';
import { shell } from 'electron';
import { type CallHandlers, handler } from './handle.ts';

export const shellCalls = {
  'shell:open-external': handler(
    ([url], label) => {
      if (!isHttpUrl(url)) throw new Error(`${label} requires an http(s) URL`);
      return url;
    },
    (url) => shell.openExternal(url),
  ),
} satisfies Partial<CallHandlers>;
