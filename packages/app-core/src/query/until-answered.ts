import type { Query } from '@tanstack/react-query';
import { isRefused } from '../api/read-answer.ts';

const RETRY_MS = 10_000;

/** For a read whose failure no button on screen can mend: it is made again by itself until the service answers. */
export const untilAnswered = {
  refetchInterval: ({ state }: Pick<Query, 'state'>) =>
    state.status === 'error' && !isRefused(state.error) && RETRY_MS,
};
