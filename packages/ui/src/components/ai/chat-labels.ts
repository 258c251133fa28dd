const DEFAULT_FIND_LABELS = {
  placeholder: 'Find in conversation',
  noResults: 'No results',
  previous: 'Previous match',
  next: 'Next match',
  close: 'Close find',
};

const SESSION_LABELS = {
  conversations: 'Conversations',
  newChat: 'New chat',
  untitled: 'New chat',
  rename: 'Rename',
  delete: 'Delete',
  deleteConfirm: 'Delete this chat?',
  deleteConfirmOnCli: 'Delete this chat?',
  cancel: 'Cancel',
};

const DEFAULT_PICKER_LABELS = {
  filterPlaceholder: 'Filter models',
  noProviders: 'No connected providers.',
  connectedBadge: 'Connected',
  recommendedBadge: 'Recommended',
  currentBadge: 'Current',
  effortLabel: 'Reasoning effort',
  cancelLabel: 'Cancel',
  needsKeyBadge: 'Needs a key',
  connectPrompt: 'Connect {name} to use its models',
  connectCta: 'Connect {name}',
  offlineHint: 'Unavailable',
  yourKeyBadge: 'Your key',
  billingCredits: 'Paid from your balance',
  billingYourKey: 'Your API key',
  billingSubscription: 'Your subscription',
  /** When set, the built-in pane shows this in place of its models. */
  builtinNote: '',
};

export type ModelPickerLabels = typeof DEFAULT_PICKER_LABELS;
export type ChatFindLabels = Partial<typeof DEFAULT_FIND_LABELS>;
export type ChatSessionLabels = Partial<typeof SESSION_LABELS>;

/** Fills in the labels that are missing. One that is given as undefined counts as missing, too. */
function withDefaults<Labels extends Record<string, string>>(defaults: Labels) {
  return (labels: Partial<Labels> = {}): Labels => ({
    ...defaults,
    ...Object.fromEntries(Object.entries(labels).filter(([, text]) => text !== undefined)),
  });
}

export const resolvePickerLabels = withDefaults(DEFAULT_PICKER_LABELS);
export const resolveFindLabels = withDefaults(DEFAULT_FIND_LABELS);
export const resolveSessionLabels = withDefaults(SESSION_LABELS);

/** `position` counts from 1. */
const defaultFormatCounter = (position: number, count: number) => `${position} of ${count}`;

export function findCounterText(
  { query, position, count }: { query: string; position: number; count: number },
  labels?: ChatFindLabels,
  formatCounter = defaultFormatCounter,
) {
  if (!query) return '';
  return count === 0 ? resolveFindLabels(labels).noResults : formatCounter(position, count);
}
