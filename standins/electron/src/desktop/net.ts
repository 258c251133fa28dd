import { networkInterfaces } from 'node:os';
import { onAction } from '../test-link.ts';

let isCut = false;

export const net = {
  /** As in Chromium: whether the machine has a network at all, not whether anyone answers. */
  isOnline: () =>
    !isCut &&
    Object.values(networkInterfaces())
      .flat()
      .some((address) => address && !address.internal),
  get online() {
    return net.isOnline();
  },
};

onAction('online', (isOnline: boolean) => {
  isCut = !isOnline;
});
