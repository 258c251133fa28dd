import type { ModalData, ModalName } from './modal-payloads.ts';

/** A window shows one dialog at most: there is no stack and no queue. */
export interface ModalState {
  readonly name: ModalName | null;
  readonly data: ModalData | null;
}

export type ModalAction = { type: 'open'; name: ModalName; data: ModalData | null } | { type: 'close' };

export const closedModalState: ModalState = { name: null, data: null };

export const isModalActive = (state: ModalState, name: ModalName) => state.name === name;

const openEntry = <Name extends ModalName>(name: Name, data: ModalData<Name> | null): ModalState => ({
  name,
  data,
});

export function modalPayload<Name extends ModalName>(state: ModalState, name: Name): ModalData<Name> | null {
  // `openEntry` paired this name with its payload.
  return isModalActive(state, name) ? (state.data as ModalData<Name> | null) : null;
}

export const modalReducer = (_previous: ModalState, action: ModalAction): ModalState =>
  action.type === 'open' ? openEntry(action.name, action.data) : closedModalState;
