import { expect, it } from 'vitest';
import { publishSupportWidgetOffset, resolveSupportWidgetOffset } from './support-widget-offset.ts';

it.each([
  [true, 420, 1280, 420],
  [true, 400, 700, 280],
  [true, 400, 380, 0],
  [true, 419.5, 1280, 420],
  [true, -10, 1280, 0],
  [true, Number.NaN, 1280, 0],
  [true, 420, Number.POSITIVE_INFINITY, 0],
  [true, 420, null, 0],
  [false, 420, 1280, 0],
])(
  'visible %s, a panel of %s in a window of %s moves the launcher by %s',
  (visible, panelWidth, viewportWidth, offset) => {
    expect(resolveSupportWidgetOffset({ visible, panelWidth, viewportWidth })).toBe(offset);
  },
);

it.each([0, Number.NaN])('marks the root with an offset, and leaves no mark after %s', (none) => {
  const root = document.documentElement;
  const marks = () => [
    root.style.getPropertyValue('--support-widget-offset'),
    root.getAttribute('data-support-widget-offset'),
  ];

  publishSupportWidgetOffset(419.6);
  expect(marks()).toEqual(['420px', '']);
  publishSupportWidgetOffset(none);
  expect(marks()).toEqual(['', null]);
});
