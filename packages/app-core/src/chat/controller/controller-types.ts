import type { ChatViewMessage } from '@orvelle/ai/chat-view-message.ts';
import type { ModelSelection } from '@orvelle/ai/model-option.ts';
import type { StoredChatSession } from '@orvelle/ai/stored-chat-session.ts';
import type { FilePart } from '@orvelle/ai/streamed-message.ts';
import type { ModelKey } from '@orvelle/runner-protocol/model-key.ts';
import type { StoreApi } from 'zustand';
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

/** Where an application keeps the choice of model. An undefined effort stands for the model's own default. */
export interface ChatModelPrefs {
  classifyBackend(key: ModelKey | null): ChatLane;
  readDefaultModel(): ModelKey | null;
  readDefaultEffort(): string | undefined;
  writeDefaultEffort(effort: string | undefined): void;
  writeDefaultModel(key: ModelKey, effort: string | undefined): void;
  onDefaultModelChanged(listener: (key: ModelKey | null) => void): () => void;
}

interface ChatWorkspace {
  /** The key under which conversations are stored. Empty while no workspace can be read. */
  namespace: string;
  /** The organization's id, or "-" while none is known. */
  scope: string;
  projectId?: string;
}

/** What may change during a controller's life. */
export interface ChatControllerInputs {
  options: ModelOptions;
  workspace: ChatWorkspace;
  /** The key under which the picker's favourite models are stored. */
  favoritesNamespace: string;
  /** The runtime cannot read this device's settings. */
  configUnreadable: boolean;
  /** Finds files of the connected folder for the composer's "@" list, which only the local lane has. */
  mentionSource?(query: string): Promise<{ path: string }[]>;
}

/** What a controller is made with. Only what belongs to `ChatControllerInputs` can change afterwards. */
export interface ChatControllerDeps extends Pick<ChatControllerInputs, 'options' | 'workspace'> {
  backends: { forKind(lane: ChatLane): ChatBackendStore; all: readonly ChatBackendStore[] };
  sessions: ChatSessionStore & ActiveSessionPointer;
  prefs: ChatModelPrefs;
  /** Keeps whether the service may search the web. Absent in a build that offers no search. */
  webSearch?: { read(): boolean | undefined; write(isOn: boolean): void };
  /** The lane whose compacted conversations are stored under a new id, and how their summary's id begins. */
  compaction?: { lane: ChatLane; summaryIdPrefix: string };
  /** Tells when conversations can be read again, for instance because the runtime has started. */
  onSourcesAvailable?(listener: () => void): () => void;
  /** Tells when something may have been missed: the window is looked at again, or the connection is back. */
  onLookedAt?(listener: () => void): () => void;
}

/** The part of the controller's state that the chat page and the side panel read directly. */
export interface SharedState extends Omit<ChatControllerInputs, 'workspace'>, ChatWorkspace {
  /** Null until the options have loaded. */
  modelKey: ModelKey | null;
  reasoningEffort: string | undefined;
  pickerOpen: boolean;
  /** The conversation is being moved to the other lane. Sending and the picker are disabled meanwhile. */
  switchingLane: boolean;
  /** Why the conversation could not be moved to the other lane. It is shown in place of the lane's error. */
  switchError: Error | null;
  /**
   * Says what is only in this window, because it could not be stored, or what another device has done to the open
   * conversation. Each makes a new object, so that a notice that was dismissed shows again.
   */
  storeNote: {
    what: 'turnNotStored' | 'compactionNotStored' | 'changedElsewhere' | 'deletedElsewhere';
  } | null;
  queuedMessages: readonly QueuedTurn[];

  /** The open conversation, which may not be stored yet. */
  activeSessionId: string;
  /** The conversation that is being read in order to be opened. Replacing this record cancels the opening. */
  selecting: { id: string } | null;
  sessions: readonly StoredChatSession[];
}

/** The chat at one moment. Only the lanes and `viewMessages` change with every streamed word. */
export interface ChatControllerResult extends SharedState {
  /** The lane that runs the chosen model. */
  backend: ChatBackend;
  /** Both lanes, whether on screen or not, since a run goes on when a chat of the other lane is opened. */
  cloudBackend: ChatBackend;
  localBackend: ChatBackend;
  viewMessages: readonly ChatViewMessage[];
  sessionSummaries: readonly SessionSummary[];

  currentSelection: ModelSelection | null;
  modelLabel: string | null;
  /** How many tokens the chosen model holds. Undefined when nobody knows. */
  contextWindow: number | undefined;
  noConnectedProviders: boolean;
  supportsImages: boolean;
  supportsDocuments: boolean;
  attachmentCapability: AttachmentCapability;

  useLocalRunner: boolean;
  analyticsLane: ChatLane;
  spendsCredits: boolean;
  compactAvailable: boolean;
  canCompact: boolean;
  /** What a turn that is sent now would wait for, beside a run. */
  waitsFor: 'answer' | 'summary' | null;
  /** Whether the service may search the web in its next turn. */
  webSearch: boolean;
  webSearchAvailable: boolean;
  /** True while there is no workspace to which a turn could belong. */
  sendDisabled: boolean;
}

/**
 * The one chat of a window. The object and its actions keep their identity for its life, and no action
 * rejects. Components read its state with zustand's `useStore(chat, select)`, and are drawn again only when
 * the selected value has changed.
 */
export interface ChatController
  extends Pick<StoreApi<ChatControllerResult>, 'getState' | 'getInitialState' | 'subscribe'> {
  setPickerOpen(open: boolean): void;
  /** Sets the model that new conversations start with, without storing it as a preference. */
  setDefaultModelKey(key: ModelKey | null): void;
  /** If the chosen model belongs to the other lane, the open conversation moves there. */
  handleSetModel(selection: ModelSelection): void;
  setWebSearch(isOn: boolean): void;

  /** Sends the turn, or queues it while another one runs. */
  handleSubmit(text: string, files?: readonly FilePart[]): void;
  handleEditQueued(id: string, text: string): void;
  handleRemoveQueued(id: string): void;
  /** Stops the running turn and sends this one. */
  handleSendQueuedNow(id: string): void;
  /**
   * Stops the run that holds the conversation, and sends the refused turn again. Unlike the lane's own
   * function, this also takes that turn out of the queue.
   */
  resolveConflict(): void;
  /** How to resolve an error that says that another run holds the conversation. Null for any other error. */
  conflictRecovery(error: unknown): (() => void) | null;

  handleNewSession(): void;
  /** Resolves once the conversation is open, or something else was opened in its place. */
  handleSelectSession(id: string): Promise<void>;
  handleRenameSession(id: string, title: string): Promise<void>;
  handleDeleteSession(id: string): Promise<void>;
  handleClearConversation(): Promise<void>;
  /** Compacts the conversation of the cloud lane. The local lane has no compaction. */
  compactHistory(): Promise<CompactionOutcome>;

  openBilling(): void;
  openLink(href: string): void;
}
