// Where a user may open no namespaces, as on Ubuntu 24.04, Electron aborts unless its helper runs as root.
// Started as plain Node it needs no sandbox, so such a probe does not show it.
import { readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';

const SET_USER_ID = 0o4000;

/** The settings of the kernel that forbid them, each with the value that does. */
const FORBIDDING = {
  'kernel/apparmor_restrict_unprivileged_userns': '1',
  'kernel/unprivileged_userns_clone': '0',
  'user/max_user_namespaces': '0',
};

export function sandboxFacts(electronFolder) {
  const helper = join(electronFolder, 'dist', 'chrome-sandbox');
  return {
    helper,
    file: statSync(helper, { throwIfNoEntry: false }), // only Linux has one
    isRoot: process.getuid?.() === 0,
    forbidsNamespaces: Object.entries(FORBIDDING).some(([name, value]) => kernelSetting(name) === value),
  };
}

function kernelSetting(name) {
  try {
    return readFileSync(`/proc/sys/${name}`, 'utf8').trim();
  } catch {
    return undefined;
  }
}

/** The command that lets Electron start, or null where none is needed. Root runs without the sandbox. */
export function sandboxRemedy({ helper, file, isRoot, forbidsNamespaces }) {
  if (!file || isRoot || !forbidsNamespaces || (file.uid === 0 && file.mode & SET_USER_ID)) return null;
  const quoted = `'${helper.replaceAll("'", `'\\''`)}'`;
  return `sudo chown root:root ${quoted} && sudo chmod 4755 ${quoted}`;
}
