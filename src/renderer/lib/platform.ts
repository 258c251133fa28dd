/** The host's name for the system. Empty without a host, so that no platform's surface shows by halves. */
export const desktopPlatform = (): string => globalThis.window?.api?.platform ?? '';

/** The only platform whose window chrome the interface draws. */
export const isMacOs = () => desktopPlatform() === 'darwin';
