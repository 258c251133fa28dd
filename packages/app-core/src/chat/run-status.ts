export type RunStatus = 'idle' | 'submitted' | 'streaming' | 'error';

/** Whether the lane still owns the turn. */
export const isRunBusy = (status: RunStatus) => status === 'submitted' || status === 'streaming';

/** From the stream client's own status, whose "ready" is our "idle". @public */
export const cloudRunStatus = (status: string): RunStatus =>
  status === 'submitted' || status === 'streaming' || status === 'error' ? status : 'idle';
