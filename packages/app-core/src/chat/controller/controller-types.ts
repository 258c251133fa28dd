import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import type { ModelSelection } from '@orvelle/ai/model-option.ts';
import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import type { FilePart } from '@orvelle/ai/streamed-message.ts';
import type { ModelKey } from '@orvelle/runner-protocol/model-key.ts';
import type { AttachmentCapability } from '../attachments/attachment-kinds.ts';
import type { ChatBackend, ChatBackendStore, CompactionOutcome } from '../lanes/chat-backend.ts';
import type { ChatLane } from '../lanes/chat-lane.ts';
import type { ModelOptions } from '../models/model-options.ts';
import type {
  ActiveSessionPointer,
  ChatSessionStore,
  SessionSummary,
} from '../sessions/chat-session-store.ts';
import type { QueuedTurn } from './queued-turns.ts';

/** Where a host keeps the choice of model. No effort stands for the model's own default. */
export interface ChatModelPrefs {
  classifyBackend(key: ModelKey | null): ChatLane;
  readDefaultModel(): ModelKey | null;
  readDefaultEffort(): string | undefined;
  writeDefaultEffort(effort: string | undefined): void;
  writeDefaultModel(key: ModelKey, effort: string | undefined): void;
  onDefaultModelChanged(listener: (key: ModelKey | null) => void): () => void;
}

/** What may change during a controller's life. */
export interface ChatControllerInputs {
  options: ModelOptions;
  workspace: {
    /** Under what conversations are filed. Empty while no workspace can be addressed. */
    namespace: string;
    /** The organization's id, or "-" while none is known. */
    scope: string;
  };
}

/** All but the inputs are read once, when the controller is made. */
export interface ChatControllerDeps extends ChatControllerInputs {
  backends: { forKind(lane: ChatLane): ChatBackendStore; all: readonly ChatBackendStore[] };
  sessions: ChatSessionStore & ActiveSessionPointer;
  prefs: ChatModelPrefs;
  /** The lane whose compacted conversations are filed under a fresh id, and how its recap's id begins. */
  compaction?: { lane: ChatLane; summaryIdPrefix: string };
  /** Tells when a source of conversations has come within reach. */
  onSourcesAvailable?(listener: () => void): () => void;
}

/** They keep their identity for the controller's life, and none rejects. */
interface ChatControllerActions {
  setPickerOpen(open: boolean): void;
  /** What a fresh conversation adopts. It writes no preference. */
  setDefaultModelKey(key: ModelKey | null): void;
  /** A key of the other lane takes the open conversation there. */
  handleSetModel(selection: ModelSelection): void;

  /** Sends the turn, or queues it. */
  handleSubmit(text: string, files?: readonly FilePart[]): void;
  handleEditQueued(id: string, text: string): void;
  handleRemoveQueued(id: string): void;
  /** Stops the running turn for it. */
  handleSendQueuedNow(id: string): void;
  /** Use this, not the lane's own: it also takes the refused turn out of the queue. */
  resolveConflict(): void;

  handleNewSession(): void;
  /** Answers once it is open, or the opening was dropped. */
  handleSelectSession(id: string): Promise<void>;
  handleRenameSession(id: string, title: string): Promise<void>;
  handleDeleteSession(id: string): Promise<void>;
  handleClearConversation(): Promise<void>;
}

/** A new object each time, so that a notice of it that was dismissed shows again. */
export interface NotStored {
  what: 'turn' | 'compaction';
}

export interface ChatControllerResult extends ChatControllerActions {
  /** The lane of the current key. */
  backendKind: ChatLane;
  backend: ChatBackend;
  /** Whether on screen or not: a run goes on when a chat of the other lane is opened. */
  cloudBackend: ChatBackend;
  localBackend: ChatBackend;
  viewMessages: readonly ChatViewMessage[];
  queuedMessages: readonly QueuedTurn[];

  options: ModelOptions;
  /** Null until the options have loaded. */
  modelKey: ModelKey | null;
  currentSelection: ModelSelection | null;
  modelLabel: string | null;
  reasoningEffort: string | undefined;
  noConnectedProviders: boolean;
  pickerOpen: boolean;
  /** Surfaces disable sending and the picker meanwhile. */
  switchingLane: boolean;
  /** Why the last lane move failed. Shown in place of the lane's own error. */
  switchError: Error | null;
  /** What only this window has, because its store has refused it. */
  notStored: NotStored | null;

  namespace: string;
  /** The open conversation, which may not be stored yet. */
  activeSessionId: string;
  sessions: readonly StoredChatSession[];
  sessionSummaries: readonly SessionSummary[];
}

/** With what only the host's binding knows. */
export interface ChatController extends ChatControllerResult {
  supportsImages: boolean;
  supportsDocuments: boolean;
  attachmentCapability: AttachmentCapability;
  useLocalRunner: boolean;
  /** Whether the next hosted turn may search. */
  webSearch: boolean;
  webSearchAvailable: boolean;
  setWebSearch(next: boolean): void;
  compactHistory(): Promise<CompactionOutcome>;
  canCompact: boolean;
  /** While no workspace can be addressed. */
  sendDisabled: boolean;
  /** Whose favourite models the picker shows. */
  favoritesNamespace: string;
}

/** What the chat screen reads through the chat seam. */
export interface ChatScreenController extends ChatController {
  compactAvailable: boolean;
  spendsCredits: boolean;
  analyticsLane: ChatLane;
  /** The way out, for an error that says that another run holds the conversation. */
  conflictRecovery(error: unknown): (() => void) | null;
  /** The runtime cannot read this device's settings. */
  configUnreadable: boolean;
  openBilling(): void;
  openLink(href: string): void;
  /** The files for the "@" list. Only on the local lane, with a connected folder. */
  mentionSource?(query: string): Promise<{ path: string }[]>;
}
