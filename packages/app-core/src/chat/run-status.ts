export type RunStatus = 'idle' | 'submitted' | 'streaming' | 'error';

/** Whether the lane still owns the turn. */
export const isRunBusy = (status: RunStatus) => status === 'submitted' || status === 'streaming';
