import type { Translator } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { createContext } from 'react';

/** The chat that a transcript stands in. Without one, only the tools' rows are drawn. */
export const ToolWidgetHost = createContext<{ translator: Translator; locale: string } | null>(null);
