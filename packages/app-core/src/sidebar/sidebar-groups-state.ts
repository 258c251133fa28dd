import { isRecord, isStringArray } from '@orvelle/utils/helpers/records.ts';
import { safeJson } from '@orvelle/utils/helpers/safe-json.ts';

/**
 * Which groups of the sidebar the person has opened or closed, by their ids. This is stored on the device. A
 * group in neither list starts as the sidebar's configuration says.
 */
export interface SidebarGroupsState {
  open: readonly string[];
  closed: readonly string[];
}

/** The same as a map, from a group's id to whether it is open. */
export type GroupDecisions = ReadonlyMap<string, boolean>;

export const EMPTY_SIDEBAR_GROUPS: SidebarGroupsState = { open: [], closed: [] };

/** A group that stands in both lists counts as open. */
export const toDecisions = ({ open, closed }: SidebarGroupsState): GroupDecisions =>
  new Map([...closed.map((id) => [id, false] as const), ...open.map((id) => [id, true] as const)]);

export function toGroupsState(decisions: GroupDecisions): SidebarGroupsState {
  const ids = [...decisions.keys()];
  return { open: ids.filter((id) => decisions.get(id)), closed: ids.filter((id) => !decisions.get(id)) };
}

/** Reads what was stored. A list that is damaged counts as empty, whatever the other one holds. */
export function parseSidebarGroups(value: string | null): SidebarGroupsState {
  const stored = safeJson(value ?? '');
  if (!isRecord(stored)) return EMPTY_SIDEBAR_GROUPS;
  const { open, closed } = stored;
  return { open: isStringArray(open) ? open : [], closed: isStringArray(closed) ? closed : [] };
}
