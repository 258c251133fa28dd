const CAP = 400_000;
/** Above the cap, so that not every piece of output costs a cut. */
const TRIM_TRIGGER = 500_000;
const ESCAPE_LOOKAHEAD = 64;
/** In UTF-16, so that a text's length is its place. */
const UNIT_BYTES = 2;

/** What a terminal has printed last, outside the heap: texts that live for a moment would make a flood swell it. */
export class Scrollback {
  #bytes = Buffer.alloc(TRIM_TRIGGER * UNIT_BYTES);
  #length = 0;

  append(text: string) {
    const isTooLong = this.#length + text.length > TRIM_TRIGGER;
    if (isTooLong) this.#keepLast(Math.max(0, CAP - text.length));
    const added = isTooLong ? text.slice(-CAP) : text;
    // What comes after an end finds no room.
    this.#length += this.#bytes.write(added, this.#length * UNIT_BYTES, 'utf16le') / UNIT_BYTES;
    if (isTooLong) this.#skipToEscape();
  }

  /** For a session that has ended. */
  shrinkTo(cap: number) {
    const isTooLong = this.#length > cap;
    if (isTooLong) this.#keepLast(cap);
    this.#bytes = Buffer.from(this.#bytes.subarray(0, this.#length * UNIT_BYTES));
    if (isTooLong) this.#skipToEscape();
  }

  toString = () => this.#bytes.toString('utf16le', 0, this.#length * UNIT_BYTES);

  #keepLast(count: number) {
    this.#bytes.copyWithin(0, (this.#length - count) * UNIT_BYTES, this.#length * UNIT_BYTES);
    this.#length = count;
  }

  /** Half an escape sequence would be replayed as text, so the cut moves on to one that begins close by. */
  #skipToEscape() {
    const head = this.#bytes.toString('utf16le', 0, ESCAPE_LOOKAHEAD * UNIT_BYTES);
    this.#keepLast(this.#length - Math.max(0, head.indexOf('\x1b')));
  }
}
