/** A generous mean width of a character, in em. */
const CHARACTER_WIDTH = 0.54;

/**
 * The font size of an amount that has `room` on its line, between the `smallest` one and its full size. An
 * amount broken over two lines is misread, so a long one gets smaller first.
 */
export const fittedSize = (amount: string, room: string, smallest: string) =>
  `clamp(${smallest}, (${room}) / ${amount.length * CHARACTER_WIDTH}, 1em)`;
