// The stand-in needs Node's own Request and Response, which a page test has replaced. A thread has them still.
import { type MessagePort, parentPort } from 'node:worker_threads';
import { type ServiceOptions, startService } from '@orvelle/service-standin/service.ts';

export interface StartOrder {
  options: ServiceOptions;
  /** Told the origin. Any message on it ends the service, and it closes when that is done. */
  port: MessagePort;
}

parentPort?.on('message', async ({ options, port }: StartOrder) => {
  const service = await startService({ control: true, ...options });
  port.once('message', () => service.close().finally(() => port.close()));
  port.postMessage(service.origin);
});
