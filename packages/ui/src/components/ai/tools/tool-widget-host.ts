import type { Translate } from '@orvelle/app-core/i18n/t-dynamic.ts';
import { createContext } from 'react';

/** The chat that a transcript stands in. Without one, only the tools' rows are drawn. */
export const ToolWidgetHost = createContext<{ t: Translate; locale: string } | null>(null);
