import { layerMessages } from '@orvelle/i18n/lib/layer.ts';
import desktop from '@orvelle/i18n/translations/en/desktop.json' with { type: 'json' };
import widgets from '@orvelle/i18n/translations/en/mcp-widgets.json' with { type: 'json' };
import shared from '@orvelle/i18n/translations/en/shared.json' with { type: 'json' };
import { createTranslator } from 'use-intl/core';
import type { RichTranslate } from './t-dynamic.ts';

const messages: Record<string, unknown> = { mcp_widgets: widgets, ...layerMessages(shared, desktop) };

/** The real texts without a host, for tests and the kit page. A missing key throws. */
export const englishTranslator = {
  t: createTranslator({
    locale: 'en',
    messages,
    onError(error) {
      throw error;
    },
  }) as RichTranslate,
};
