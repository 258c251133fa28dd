import { expect, it } from 'vitest';
import { byLocale, layerCatalogues, messageAt } from './catalogues.ts';
import { layerMessages } from './layer.ts';

it('merges groups deeply, lets the upper file win, and changes neither', () => {
  const base = { ai: { chat: 'a', both: 'lower' }, group: { x: 'x' }, text: 't', untouched: { y: 'y' } };
  const before = JSON.stringify(base);
  const layered = layerMessages(base, { ai: { files: 'b', both: 'upper' }, group: 'text', text: { z: 'z' } });
  expect(layered).toEqual({
    ai: { chat: 'a', both: 'upper', files: 'b' },
    group: 'text',
    text: { z: 'z' },
    untouched: { y: 'y' },
  });
  expect(JSON.stringify(base)).toBe(before);
});

it('offers every locale that has a shared or a desktop file', () => {
  const catalogues = layerCatalogues({
    sharedByLocale: byLocale({ 'shared.json': { a: 'shared' }, 't/de/shared.json': { a: 'geteilt' } }),
    desktopByLocale: byLocale({
      't/fr/desktop.json': { a: 'bureau' },
      't/en/desktop.json': { a: 'desktop' },
    }),
    widgetsByLocale: byLocale({ 't/en/w.json': { a: 'widget' }, 't/it/w.json': { a: 'solo' } }),
  });
  expect([...catalogues]).toEqual([
    ['en', { mcp_widgets: { a: 'widget' }, a: 'desktop' }],
    ['de', { mcp_widgets: {}, a: 'geteilt' }],
    ['fr', { mcp_widgets: {}, a: 'bureau' }],
  ]);
});

it.each([
  ['a.b', 'text'],
  ['a', undefined],
  ['a.b.0', undefined],
  ['a..b', undefined],
  ['a.constructor.name', undefined],
])('finds at %s: %s', (path, expected) => {
  expect(messageAt({ a: { b: 'text' } }, path)).toBe(expected);
});
