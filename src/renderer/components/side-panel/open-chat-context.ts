import { createContext } from 'react';

/** The open conversation's id alone, for screens that must stay still while an answer streams beside them. */
export const OpenChatContext = createContext<string | null>(null);
