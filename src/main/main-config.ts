import { desktopConfig } from '@orvelle/config/desktop.ts';

/** Who the host is, the same in development and in a package. */
export const mainConfig = {
  appId: desktopConfig.appId,
  protocol: desktopConfig.protocol,
  productName: desktopConfig.productName,
};
