declare global {
  interface Document {
    /** TypeScript's own types lack it, and so does the page of a test that runs without a browser. */
    ariaNotify?(text: string): void;
  }
}

/** Long enough for a text and the card below it to come together. */
const PAUSE_MS = 300;

const waiting: string[] = [];

/**
 * Has a screen reader say what no live region shows. Texts that come within a moment are said as one: of two
 * notifications at the same time, Orca and VoiceOver drop one. See
 * https://github.com/mdn/browser-compat-data/pull/30571.
 */
export function say(text: string) {
  waiting.push(text);
  if (waiting.length > 1) return;
  const page = document; // a test may end within the pause, and take the global one along
  setTimeout(() => {
    const texts = waiting.splice(0); // also where `ariaNotify` is missing, or they would pile up
    // Voices pause at empty lines only, and would run the rows of a list together.
    page.ariaNotify?.(texts.join('\n').replace(/(?<!:)\n+/g, '\n\n'));
  }, PAUSE_MS);
}
