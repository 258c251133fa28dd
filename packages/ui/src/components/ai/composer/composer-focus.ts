// The screen that asks for the caret and the composer that takes it share no part of the page, so they meet
// in this store.
import { createStore, useStore } from 'zustand';

interface ComposerRequests {
  /**
   * The request that no composer has answered yet. It is an id and not a flag, so that a composer which is
   * mounted later answers it only once.
   */
  standingId: number | null;
  /** Whether the composer says what to type. That outlasts the request, until a turn is sent. */
  isInviting: boolean;
  /** How often the file picker was asked for. */
  attachCount: number;
}

const requests = createStore<ComposerRequests>(() => ({
  standingId: null,
  isInviting: false,
  attachCount: 0,
}));
let lastId = 0;
let courtesyWatch: AbortController | undefined;

const readerHoldsFocus = () => document.activeElement !== null && document.activeElement !== document.body;

/** `courtesy` says that nobody pressed anything. Such a request never takes the caret from the reader. */
export function requestComposerFocus({ invite = false, courtesy = false } = {}) {
  courtesyWatch?.abort();
  const isRaised = !courtesy || !readerHoldsFocus();
  if (isRaised) lastId += 1;
  if (isRaised && courtesy) withdrawOnFocusMove(lastId);
  requests.setState(({ standingId, isInviting }) => ({
    standingId: isRaised ? lastId : standingId,
    isInviting: isInviting || invite,
  }));
}

/**
 * Withdraws a request as soon as the focus moves. A composer may appear long after it was asked for, when the
 * reader has moved on.
 */
function withdrawOnFocusMove(id: number) {
  courtesyWatch = new AbortController();
  document.addEventListener('focusin', () => consumeComposerFocus(id), {
    capture: true,
    signal: courtesyWatch.signal,
  });
}

/** A late answer to an older request leaves a newer one standing. */
export function consumeComposerFocus(id: number) {
  if (requests.getState().standingId !== id) return;
  courtesyWatch?.abort();
  requests.setState({ standingId: null });
}

export function clearComposerInvitation() {
  if (requests.getState().isInviting) requests.setState({ isInviting: false });
}

export const requestAttachSignal = () =>
  requests.setState(({ attachCount }) => ({ attachCount: attachCount + 1 }));

export const useFocusSignal = () => useStore(requests, (state) => state.standingId);

export const useComposerInvitation = () => useStore(requests, (state) => state.isInviting);

/** The chat page's composer opens its file picker whenever this grows. */
export const useAttachSignal = () => useStore(requests, (state) => state.attachCount);
