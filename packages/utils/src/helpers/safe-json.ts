/** Undefined, which no JSON can produce, for a text that is not JSON. The parser's own error would quote it. */
export function safeJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
