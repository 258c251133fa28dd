// What an application registers with the system: its URL schemes and what starts at login. The system stays as it is;
// a test sees what was asked for, and the application reads back what it has set.
import type { LoginItemSettings, LoginItemSettingsOptions, Settings } from 'electron';
import { record } from '../test-link.ts';

const schemes = new Set<string>();

/** Also those it has given up, as it must on macOS: our own browser needs no word of the system to hand them over. */
export const ownSchemes = new Set<string>();

/** A scheme can be claimed for another program than this one, and each claim is given up on its own. */
const claimOf = (scheme: string, path = process.execPath, args: string[] = []) =>
  JSON.stringify([scheme, path, args]);

export const protocolClients = {
  setAsDefaultProtocolClient(protocol: string, path?: string, args?: string[]) {
    record('protocol-client', { protocol, path, args });
    ownSchemes.add(protocol);
    schemes.add(claimOf(protocol, path, args));
    return true;
  },
  removeAsDefaultProtocolClient(protocol: string, path?: string, args?: string[]) {
    record('protocol-client-removed', { protocol, path, args });
    ownSchemes.add(protocol);
    return schemes.delete(claimOf(protocol, path, args));
  },
  isDefaultProtocolClient: (protocol: string, path?: string, args?: string[]) =>
    schemes.has(claimOf(protocol, path, args)),
};

const loginItems = new Map<string, Settings>();

/** macOS tells services apart by type and name, Windows programs by path and arguments. */
const itemOf = ({
  type = 'mainAppService',
  serviceName,
  path = process.execPath,
  args = [],
}: LoginItemSettingsOptions) => JSON.stringify([type, serviceName, path, args]);

/** Asked about a path, Windows reads it as a command line. */
const programOf = (line: string) => (line.startsWith('"') ? line.split('"')[1] : line.split(' ')[0]);

export const loginItemSettings = {
  setLoginItemSettings(settings: Settings) {
    record('login-item', settings);
    if (settings.openAtLogin) loginItems.set(itemOf(settings), settings);
    else loginItems.delete(itemOf(settings));
  },
  getLoginItemSettings(options: LoginItemSettingsOptions = {}): LoginItemSettings {
    const item = loginItems.get(itemOf({ ...options, path: options.path && programOf(options.path) }));
    const { name = '', path = process.execPath, args = [], enabled = true } = item ?? {};
    return {
      openAtLogin: item !== undefined,
      executableWillLaunchAtLogin: item !== undefined && enabled,
      status: item ? 'enabled' : 'not-registered',
      wasOpenedAtLogin: false,
      launchItems: item ? [{ name, path, args, scope: 'user', enabled }] : [],
    };
  },
};
