// What the cloud lane knows at one moment. Its runs, its catching up and its compacting all read and change
// this.

import type { ChatBackend, ChatRoute } from './chat-backend.ts';
import type { CloudLaneInput } from './cloud-request.ts';
import type { Transcript } from './cloud-transcript.ts';
import { createLaneChanges } from './lane-changes.ts';

interface Run {
  call: AbortController;
  /** Never rejects. */
  ended: Promise<void>;
}

type Shown =
  'status' | 'runStartedAt' | 'lastError' | 'returned' | 'waitsFor' | 'fallbackModel' | 'tooSmallWindow';

interface CloudState extends Pick<ChatBackend, Shown> {
  transcript: Transcript;
  /** The message that is being streamed into. */
  liveId: string | null;
  /** Set as long as the status is "submitted" or "streaming". */
  run: Run | null;
  /** Rises whenever the transcript is replaced by another conversation's, or emptied. */
  generation: number;
  /** The transcript's length after the last compaction, or after a summary that was refused. */
  compactedCount: number;
  /** How many turns came along from a coding CLI. The service has only a summary of them. */
  carriedCount: number;
  /** Counts the compactions, so that one that was stopped does not go on as the next. */
  compactions: number;
  route: ChatRoute | null;
}

export const AT_REST = { status: 'idle', run: null, lastError: null, liveId: null, waitsFor: null } as const;

/** `onRest` is called a moment after a change that leaves the lane idle. */
export function createCloudState(
  inputOf: (route: ChatRoute) => CloudLaneInput,
  onRest: () => void,
  throttleMs?: number,
) {
  const changes = createLaneChanges(throttleMs);
  let state: CloudState = {
    ...AT_REST,
    transcript: [],
    generation: 0,
    compactedCount: 0,
    carriedCount: 0,
    compactions: 0,
    route: null,
    fallbackModel: null,
    tooSmallWindow: null,
  };

  function publish(values: Partial<CloudState>) {
    const isMoreOfAnswer = state.status === 'streaming' && values.status === 'streaming';
    state = { ...state, ...values };
    changes.tell(isMoreOfAnswer);
  }

  function set(values: Partial<CloudState>) {
    publish(values);
    // A moment later, because the route of a conversation that is opened is set right after its transcript.
    if (state.status === 'idle') queueMicrotask(onRest);
  }

  return {
    subscribe: changes.subscribe,
    /** Another object after each change. */
    get now() {
      return state;
    },
    /** Where the next request goes. */
    input: (): CloudLaneInput =>
      state.route ? inputOf(state.route) : { cloudModel: '', cloudProvider: '', thread: '' },
    set,
    /** Does not call `onRest`, or a compaction that has failed or was stopped would start again at once. */
    setWaitsFor: (waitsFor: CloudState['waitsFor']) => publish({ waitsFor }),
    /** Lets go of the run, if there is one. Nothing that still arrives for it is shown. */
    endRun(values: Partial<CloudState> = {}) {
      state.run?.call.abort();
      set({ ...AT_REST, ...values });
    },
  };
}

export type CloudStateStore = ReturnType<typeof createCloudState>;
