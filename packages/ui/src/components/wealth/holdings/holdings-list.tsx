import type { SuperclassGroup } from '@orvelle/app-core/wealth/holdings/list-groups.ts';
import { SIDES } from '@orvelle/wealth/vocab/record.ts';
import { useDeferredValue, useMemo } from 'react';
import { useWorkspace } from '../workspace.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';
import { HoldingsSection } from './holdings-section.tsx';
import type { RowSettings } from './row-props.ts';
import { useGroupCollapse } from './use-group-collapse.ts';
import type { Holdings } from './use-holdings.ts';

/** How many rows and group headers are drawn at once. It is more than a tall window shows. */
const FIRST_SCREEN_LINES = 24;

const NO_GROUPS: SuperclassGroup[] = [];

interface HoldingsListProps {
  holdings: Holdings;
  groups: SuperclassGroup[];
  rowAction: boolean;
  search: string;
  /** The id of the holding whose page was left. */
  returnsTo: string | undefined;
  confirm: NonNullable<RowSettings['onConfirm']>;
}

/** Both sides of the book, with the controls that this reader may use. */
export function HoldingsList(props: HoldingsListProps) {
  const { groups, search } = props;
  const { isCollapsed, toggle } = useGroupCollapse(useWorkspace().organizationId, search);
  const settings = useRowSettings(props);
  const drawn = useTopFirst(groups, isCollapsed);
  return SIDES.map((side) => (
    <HoldingsSection
      key={side}
      side={side}
      groups={drawn.filter((group) => group.side === side)}
      settings={settings}
      isCollapsed={isCollapsed}
      onToggle={toggle}
    />
  ));
}

function useRowSettings({ holdings, rowAction, returnsTo, confirm }: HoldingsListProps): RowSettings {
  const { baseCurrency, today } = holdings;
  const { readOnly } = useWorkspaceAccess();
  const onConfirm = readOnly ? undefined : confirm;
  return useMemo(
    () => ({ baseCurrency, today, rowAction, returnsTo, onConfirm }),
    [baseCurrency, today, rowAction, returnsTo, onConfirm],
  );
}

/**
 * Short groups are drawn whole, and a large book can have hundreds of such rows. The groups that fill the
 * first screen are drawn at once; those below follow in the background, where typing can overtake them.
 */
function useTopFirst(groups: SuperclassGroup[], isCollapsed: (superclass: string) => boolean) {
  const settled = useDeferredValue(groups, NO_GROUPS);
  let linesAbove = 0;
  return groups.flatMap((group) => {
    if (linesAbove >= FIRST_SCREEN_LINES)
      return settled.filter(({ superclass }) => superclass === group.superclass);
    linesAbove += 1 + (isCollapsed(group.superclass) ? 0 : group.count);
    return group;
  });
}
