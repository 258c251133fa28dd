import { type ModelKey, parseDesktopRunnerKey } from '@orvelle/runner-protocol/model-key.ts';

/** "local" is a coding CLI on this machine, "cloud" a model that the service runs. */
export type ChatLane = 'local' | 'cloud';

/** By the key's grammar alone, never by a flag: a key of an older build must reach the lane that can run it. */
export const classifyDesktopBackend = (modelKey: ModelKey | null): ChatLane =>
  parseDesktopRunnerKey(modelKey ?? '') ? 'local' : 'cloud';
