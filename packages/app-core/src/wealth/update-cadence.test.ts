import { wealthConfig } from '@orvelle/config/wealth.ts';
import { SUPERCLASSES } from '@orvelle/wealth/vocab/superclasses.ts';
import { expect, it } from 'vitest';

// Neither package may import the other, so no type holds the two together.
it('has an update period for every superclass, and for nothing else', () => {
  expect(Object.keys(wealthConfig.updateCadenceDays).toSorted()).toEqual(SUPERCLASSES.toSorted());
});
