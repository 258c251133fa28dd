import { sectionTabsConfig } from '@orvelle/config/section-tabs.ts';
import { PALETTE_SETTINGS_TITLES, settingsNavGroups } from '@orvelle/config/settings-nav.ts';
import { isSubtree, type MessageTree } from '@orvelle/i18n/lib/layer.ts';
import { createTranslator } from 'use-intl';
import { expect, it } from 'vitest';
import { defaultLocaleMessage, fallbackMessage, getMessages, messagesByLocale } from './messages.ts';

const textsOf = (tree: MessageTree, above: string[] = []): { names: string[]; text: string }[] =>
  Object.entries(tree).flatMap(([name, member]) =>
    isSubtree(member) ? textsOf(member, [...above, name]) : [{ names: [...above, name], text: member }],
  );

/** A number for everything that looks like an argument, and a wrapper for every tag. */
const valuesFor = (text: string) =>
  Object.fromEntries([
    ...[...text.matchAll(/\{\s*(\w+)/g)].map(([, name]) => [name, 2]),
    ...[...text.matchAll(/<(\w+)>/g)].map(([, name]) => [name, (inner: string) => inner]),
  ]);

it.each([...messagesByLocale])(
  'formats every text of "%s", and loses no word to quoting',
  (locale, messages) => {
    const texts = textsOf(messages);
    const faults: string[] = [];
    for (const { names, text } of texts) {
      const fault = (what: string) => faults.push(`${names.join('.')}: ${what}`);
      const t = createTranslator({ locale, messages: { text }, onError: ({ message }) => fault(message) });
      if (names.some((name) => name === '' || name.includes('.'))) fault('cannot be addressed');
      // An apostrophe before a brace quotes it, and the reader would see the placeholder.
      if (/[{}]/.test(t.markup('text', valuesFor(text)))) fault('shows a brace');
    }
    expect(faults).toEqual([]);
    expect(texts.length).toBeGreaterThan(2000);
  },
);

it('has a text for every title that the navigation names', () => {
  const keys = [
    ...settingsNavGroups.flatMap(({ heading, items }) => [
      ...(heading ? [heading] : []),
      ...items.map(({ title }) => title),
    ]),
    ...Object.values(PALETTE_SETTINGS_TITLES),
    ...sectionTabsConfig.admin.map(({ title }) => title),
  ];
  expect(keys.filter((key) => !defaultLocaleMessage(key))).toEqual([]);
});

it.each([
  [{ key: 'common.loading' }, 'Loading...'],
  [{ key: 'mcp_widgets.common.loading' }, 'Loading'],
  [{ key: 'ai.attachments.unnamed_document' }, 'Document'],
  [{ key: 'ai.providers.house_name' }, 'Orvelle Assistant'],
  [{ namespace: 'wealth.holdings', key: 'ask_draft' }, 'About my {name}: '],
  [{ key: 'wealth.tray' }, 'wealth.tray'],
  [{ namespace: 'agents', key: 'no.such' }, 'agents.no.such'],
])('falls back for %j to %j', (info, expected) => {
  expect(fallbackMessage(info)).toBe(expected);
});

it('answers the one English tree for a locale it lacks', () => {
  expect(getMessages('constructor')).toBe(getMessages('en'));
});
