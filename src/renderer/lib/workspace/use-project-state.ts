import { useSyncExternalStore } from 'react';
import { projectStore } from '../projects/project-store.ts';

export const useProjectState = () => useSyncExternalStore(projectStore.subscribe, projectStore.getState);

export const useProjectStoreStatus = () => useProjectState().status;
