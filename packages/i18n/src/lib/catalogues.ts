import { isSubtree, layerMessages, type MessageTree } from './layer.ts';

/** All texts of one locale. */
export type MessageCatalogue = MessageTree;

type FilesByLocale = ReadonlyMap<string, MessageTree>;

/** Names each file's locale by the folder that holds it. */
export const byLocale = (modules: Readonly<Record<string, MessageTree>>): FilesByLocale =>
  new Map(Object.entries(modules).map(([path, file]) => [path.split('/').at(-2) ?? 'en', file]));

/** The desktop's texts over the shared ones. The widgets' sit apart, as their groups have the same names. */
export function layerCatalogues(files: {
  desktopByLocale: FilesByLocale;
  sharedByLocale: FilesByLocale;
  widgetsByLocale: FilesByLocale;
}): ReadonlyMap<string, MessageCatalogue> {
  const { desktopByLocale, sharedByLocale, widgetsByLocale } = files;
  const catalogueOf = (locale: string) => {
    const widgets = { mcp_widgets: widgetsByLocale.get(locale) ?? {} };
    const shared = layerMessages(widgets, sharedByLocale.get(locale) ?? {});
    return layerMessages(shared, desktopByLocale.get(locale) ?? {});
  };
  const locales = new Set([...sharedByLocale.keys(), ...desktopByLocale.keys()]);
  return new Map([...locales].map((locale) => [locale, catalogueOf(locale)]));
}

/** The text at a dotted path; nothing when the path is absent or ends at a group. */
export function messageAt(bundle: MessageTree, path: string): string | undefined {
  let member: MessageTree[string] | undefined = bundle;
  for (const name of path.split('.')) {
    if (!isSubtree(member)) return undefined;
    member = member[name];
  }
  return typeof member === 'string' ? member : undefined;
}
