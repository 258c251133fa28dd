import type { ModelKey } from '@orvelle/runner-protocol/model-key.ts';

/** What a catalogue may say of a model. */
interface ModelTraits {
  label?: string;
  recommended?: true;
  /** In tokens. */
  contextWindow?: number;
  /** False when it is known to take none. */
  images?: boolean;
  /** True when it is known to read PDFs. */
  documents?: boolean;
  inputModalities?: string[];
  /** Its own ladder, never empty. */
  effortLevels?: string[];
  /** The level it applies when none is sent. */
  defaultEffort?: string;
}

export interface ModelOption extends ModelTraits {
  key: ModelKey;
  /** The id of its pane. */
  provider: string;
  /** The provider's own id. In a CLI's "Default" row, the CLI's id. */
  modelId: string;
  metered?: boolean;
}

/** A model as the service lists it for a vendor's key. */
export interface DiscoveryEntry extends Omit<ModelTraits, 'recommended'> {
  id: string;
  recommended?: boolean;
}

/** A model as a coding CLI lists it. */
export interface RunnerCliModel
  extends Pick<ModelTraits, 'recommended' | 'effortLevels' | 'defaultEffort' | 'contextWindow'> {
  id: string;
  name: string;
}

/** "runner" is a coding CLI on a device, "api" a vendor with the person's key, "local" their own endpoint. */
export type ProviderKind = 'builtin' | 'runner' | 'cli' | 'api' | 'local';

/** One pane of the picker. */
export interface ProviderOption {
  id: string;
  name: string;
  kind: ProviderKind;
  /** Whether it can be used now. */
  connected: boolean;
  effortSupported?: boolean;
  canDisableReasoning?: boolean;
}

/** What a picker commits. */
export interface ModelSelection {
  backend: 'cloud' | 'runner';
  /** The id of the pane. */
  provider: string;
  modelKey: ModelKey;
  /** Absent only for a CLI's own default model. */
  modelId?: string;
  connectionId?: string;
  deviceId?: string;
  /** Absent for the model's own default. */
  effort?: string;
}
