/**
 * The key by which a shortcut is known. A Russian or Greek keyboard has no Latin letters, so there a key counts as
 * the one at the same place of an English keyboard, as the browser has it for Ctrl+C.
 */
export const shortcutKey = ({ key, code }: { key: string; code: string }) =>
  key > '~' ? code.replace('Key', '').toLowerCase() : key;
