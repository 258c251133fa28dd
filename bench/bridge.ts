import type { Page } from 'playwright-core';
import type { Bridged } from '../src/bridge/calls.ts';
import type { NativeApi } from '../src/bridge/native-api.ts';

export interface Load {
  path: string;
  calls: number;
  isStreamed: boolean;
}

/** The time of one call as the page sees it. */
export const measureInPage = (page: Page, load: Load) =>
  page.evaluate(async ({ path, calls, isStreamed }) => {
    const { backend } = (window as unknown as { api: Bridged<NativeApi> }).api;
    const init = { method: 'GET', path, headers: {} };
    const stream = () =>
      new Promise<void>((onDone, onError) =>
        backend.stream(init, { onHead() {}, onChunk() {}, onDone, onError }),
      );
    const start = performance.now();
    for (let call = 0; call < calls; call++) {
      if (isStreamed) await stream();
      else if (!(await backend.request(init)).ok) throw new Error(`${path} could not be read`);
    }
    return (performance.now() - start) / calls;
  }, load);
