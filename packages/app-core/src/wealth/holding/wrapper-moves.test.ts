import { describe, expect, it } from 'vitest';
import { createWrapperMoves } from './wrapper-moves.ts';

const putIn = (childId: string) => ({ childId, goesIn: true });
const takeOut = (childId: string) => ({ childId, goesIn: false });

describe('the plan', () => {
  it('puts in by the order of the ticks, then takes out by the order of the children', () => {
    const plan = createWrapperMoves().plan(['z', 'kept', 'y'], ['b', 'kept', 'a']);
    expect(plan).toEqual([putIn('z'), putIn('y'), takeOut('b'), takeOut('a')]);
  });

  it('reverses a move that the page has not seen land', () => {
    const moves = createWrapperMoves();
    moves.keyFor(putIn('a'));
    expect(moves.plan([], [])).toEqual([takeOut('a')]);
  });
});

describe('the keys', () => {
  it('derives each first move from the opening, and repeats a move that did not land under the same key', () => {
    const moves = createWrapperMoves();
    const key = moves.keyFor(putIn('a'));
    expect(moves.keyFor(takeOut('b'))).toBe(key.replace(/a$/, 'b'));
    expect(moves.keyFor(putIn('a'))).toBe(key);
    expect(createWrapperMoves().keyFor(putIn('a'))).not.toBe(key);
  });

  it('never lets a new move pass for the repeat of an earlier one', () => {
    const moves = createWrapperMoves();
    const keys = [moves.keyFor(putIn('a')), moves.keyFor(takeOut('a')), moves.keyFor(putIn('a'))];
    moves.markLanded(putIn('a'));
    keys.push(moves.keyFor(putIn('a')));
    expect(new Set(keys).size).toBe(4);
  });
});
