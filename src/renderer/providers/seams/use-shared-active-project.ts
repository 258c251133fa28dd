import type { ActiveProject } from '@orvelle/app-core/seams/seam-types.ts';
import { activeProjectOf } from '@orvelle/app-core/workspace/project-store-state.ts';
import { useMemo } from 'react';
import { projectStore } from '../../lib/projects/project-store.ts';
import { useProjectState } from '../../lib/workspace/use-project-state.ts';

export function useSharedActiveProject(): ActiveProject | null {
  const active = activeProjectOf(useProjectState());
  return useMemo(
    () => active && { id: active.id, name: active.name, setActive: projectStore.setActiveProject },
    [active],
  );
}
