import type desktop from '../translations/en/desktop.json';
import type widgets from '../translations/en/mcp-widgets.json';
import type shared from '../translations/en/shared.json';

/** English is the source of the types, as the one locale that has every text. */
type Files = typeof shared | typeof desktop | { mcp_widgets: typeof widgets };

type TextPaths<Tree> = Tree extends object
  ? {
      [Name in keyof Tree & string]: Tree[Name] extends string ? Name : `${Name}.${TextPaths<Tree[Name]>}`;
    }[keyof Tree & string]
  : never;

type GroupPaths<Tree> = Tree extends object
  ? {
      [Name in keyof Tree & string]: Tree[Name] extends string
        ? never
        : Name | `${Name}.${GroupPaths<Tree[Name]>}`;
    }[keyof Tree & string]
  : never;

type GroupAt<Tree, Path> = Tree extends object
  ? Path extends `${infer Name}.${infer Rest}`
    ? GroupAt<Tree[Name & keyof Tree], Rest>
    : Tree[Path & keyof Tree]
  : never;

/** The full dotted path of a text. */
export type MessageKey = TextPaths<Files>;

export type MessageGroup = GroupPaths<Files>;

/** The paths of a group's texts, without the group's own. */
export type KeyIn<Group extends MessageGroup> = TextPaths<GroupAt<Files, Group>>;

/** Keeps the literal type, so that a key built from a value of a vocabulary is checked too. */
export const lowerCase = <Value extends string>(value: Value) => value.toLowerCase() as Lowercase<Value>;
