import desktop from '../translations/en/desktop.json' with { type: 'json' };
import shared from '../translations/en/shared.json' with { type: 'json' };
import { messageAt } from './catalogues.ts';
import type { MessageKey } from './message-key.ts';

/** Whether a text is a key of ours. English is asked, as the one locale that has them all. */
export const hasMessage = (key: string): key is MessageKey =>
  (messageAt(desktop, key) ?? messageAt(shared, key)) !== undefined;
