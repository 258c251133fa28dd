import { createStore, useStore } from 'zustand';

/** Asks the chat for a fresh conversation that runs a skill, with `text` as its first turn. */
export interface SkillStartRequest {
  id: number;
  skillId: string;
  text: string;
}

const standing = createStore<SkillStartRequest | null>(() => null);
let lastId = 0;

/** Replaces a request that nobody has claimed. */
export function requestSkillStart(skillId: string, text: string) {
  lastId += 1;
  standing.setState({ id: lastId, skillId, text }, true);
}

export const useSkillStartRequest = () => useStore(standing);

/** Only one chat surface gets the request. */
export function claimSkillStart(id: number): SkillStartRequest | null {
  const request = standing.getState();
  if (request?.id !== id) return null;
  standing.setState(null, true);
  return request;
}
