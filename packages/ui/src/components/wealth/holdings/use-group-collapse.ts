import { textsOf } from '@orvelle/utils/helpers/records.ts';
import { useState } from 'react';
import type { WealthStorage } from '../host.tsx';
import { useWealthStorage } from '../storage.ts';

const storageKey = (organizationId: string) => `wealth.groups.${organizationId}`;

function readFolded(storage: WealthStorage, organizationId: string | null): string[] {
  if (organizationId === null) return [];
  try {
    return textsOf(JSON.parse(storage.read(storageKey(organizationId)) ?? '[]'));
  } catch {
    return [];
  }
}

/** The groups folded away in a workspace. Read before the first draw, so that none opens only to shut. */
export function useGroupCollapse(organizationId: string | null) {
  const storage = useWealthStorage();
  const read = () => ({ organizationId, folded: readFolded(storage, organizationId) });
  const [held, setHeld] = useState(read);
  if (organizationId !== null && organizationId !== held.organizationId) setHeld(read());

  const isCollapsed = (superclass: string) => held.folded.includes(superclass);

  function toggle(superclass: string) {
    const folded = isCollapsed(superclass)
      ? held.folded.filter((name) => name !== superclass)
      : [...held.folded, superclass];
    setHeld({ ...held, folded });
    if (organizationId !== null) storage.write(storageKey(organizationId), JSON.stringify(folded));
  }

  return { isCollapsed, toggle };
}
