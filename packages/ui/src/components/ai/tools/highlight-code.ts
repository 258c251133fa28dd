// Loaded with the first row that is opened. The highlighter's own entry would bring hundreds of grammars, and
// WebAssembly, which the page's policy forbids.
import { createHighlighterCoreSync, type ThemedToken } from 'shiki/core';
import { createJavaScriptRegexEngine } from 'shiki/engine/javascript';
import json from 'shiki/langs/json.mjs';

export type CodeLanguage = 'json';

/** In the theme's own variables, so that one pass serves light and dark. */
const ledger = {
  name: 'ledger',
  fg: 'var(--muted-foreground)',
  bg: 'transparent',
  settings: [
    { scope: ['string', 'constant'], settings: { foreground: 'var(--foreground)' } },
    {
      scope: ['string support.type.property-name', 'support.type.property-name'],
      settings: { foreground: 'var(--muted-foreground)' },
    },
  ],
};

const highlighter = createHighlighterCoreSync({
  engine: createJavaScriptRegexEngine(),
  themes: [ledger],
  langs: [json],
});

/** Lines of coloured runs. They are text, never markup. */
export const highlightCode = (code: string, language: CodeLanguage): ThemedToken[][] =>
  highlighter.codeToTokensBase(code, { lang: language, theme: ledger.name });
