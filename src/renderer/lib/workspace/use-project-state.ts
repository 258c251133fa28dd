import { OFF_STATE, type ProjectStoreState } from '@orvelle/app-core/workspace/project-store-state.ts';

export const useProjectState = (): ProjectStoreState => OFF_STATE;

export const useProjectStoreStatus = () => useProjectState().status;
