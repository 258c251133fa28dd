import { expect, it } from 'vitest';
import { decode, encode } from './wire.ts';

const there = (value: unknown) => decode(encode(value));

it.each([
  ['numbers that JSON has no word for', [Number.NaN, Number.NEGATIVE_INFINITY, -0, 12n]],
  ['a member without a value', { present: undefined }],
  ['a key that could reach a prototype', JSON.parse('{"__proto__": {"polluted": true}}')],
  ['dates, sets, maps and patterns', [new Date(5), new Set([1]), new Map([[{ key: 1 }, [2]]]), /a\/b/gi]],
  ['an invalid date', new Date(Number.NaN)],
  ['bytes in the middle of a buffer', new Uint8Array([1, 2, 3, 4]).subarray(1, 3)],
  ['wider numbers', new Float64Array([0.1, -1e300])],
  ['an error with a name of its own', Object.assign(new Error('no'), { name: 'Refusal' })],
])('carries %s', (_what, value) => {
  expect(there(value)).toStrictEqual(value);
});

it('keeps one object one, and a circle closed', () => {
  const shared = { n: 1 };
  const copy = there({ a: shared, b: shared });
  expect(copy.a).toBe(copy.b);
  const circle: unknown[] = [];
  circle.push(circle);
  const closed = there(circle);
  expect(closed[0]).toBe(closed);
});

it('lays many bytes and long texts aside, in their order', () => {
  const aside: Uint8Array[] = [];
  const value = {
    first: new Uint8Array(40_000).fill(1),
    few: new Uint8Array([9]),
    text: '\uFEFF€𝄞'.repeat(20_000),
    last: new Uint16Array(20_000).fill(2),
  };
  const text = encode(value, aside);
  expect(text.length).toBeLessThan(500);
  const { buffer } = new Uint8Array(Buffer.concat(aside));
  expect(decode(text, buffer)).toStrictEqual(value);
  const halves = '\uD800'.repeat(80_000);
  expect(decode(encode(halves, []))).toBe(halves);
});

it.each([
  ['a function', () => {}],
  ['a promise', Promise.resolve()],
  ['a symbol', Symbol('s')],
])('refuses %s', (_what, value) => {
  expect(() => encode({ value })).toThrow('An object could not be cloned.');
});
