import { expect, it } from 'vitest';
import { withRoomForFrame } from './window-frame.ts';

const area = { x: 100, y: 25, width: 1440, height: 875 };
const inside = { x: 300, y: 200, width: 800, height: 560 };

it.each([
  [area, { x: 106, y: 65, width: 1428, height: 829 }],
  [
    { ...inside, y: 25 },
    { ...inside, y: 65 },
  ],
  [inside, inside],
])('opens %j as %j', (bounds, expected) => {
  expect(withRoomForFrame(bounds, area)).toEqual(expected);
});
