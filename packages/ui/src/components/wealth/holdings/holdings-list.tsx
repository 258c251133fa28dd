import type { SuperclassGroup } from '@orvelle/app-core/wealth/holdings/list-groups.ts';
import { SIDES } from '@orvelle/wealth/vocab/record.ts';
import { useMemo } from 'react';
import { useWorkspace } from '../workspace.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';
import { HoldingsSection } from './holdings-section.tsx';
import { RowActions } from './row-actions.tsx';
import type { RowSettings } from './row-props.ts';
import { useConfirmHolding } from './use-confirm-holding.ts';
import { useGroupCollapse } from './use-group-collapse.ts';
import type { Holdings } from './use-holdings.ts';

interface HoldingsListProps {
  holdings: Holdings;
  groups: SuperclassGroup[];
  rowAction: boolean;
}

/** Both sides of the book, with the controls that this reader may use. */
export function HoldingsList({ holdings, groups, rowAction }: HoldingsListProps) {
  const { isCollapsed, toggle } = useGroupCollapse(useWorkspace().organizationId);
  const settings = useRowSettings(holdings, rowAction);
  return SIDES.map((side) => (
    <HoldingsSection
      key={side}
      side={side}
      groups={groups.filter((group) => group.side === side)}
      settings={settings}
      isCollapsed={isCollapsed}
      onToggle={toggle}
    />
  ));
}

function useRowSettings({ rows, baseCurrency, today, refresh }: Holdings, rowAction: boolean): RowSettings {
  const { readOnly } = useWorkspaceAccess();
  const confirm = useConfirmHolding(refresh);
  return useMemo(() => {
    const items = new Map(rows.map((item) => [item.id, item]));
    function renderActions(holdingId: string) {
      const item = items.get(holdingId);
      if (readOnly || !item) return null;
      const onConfirm = item.ownValueSuperseded ? undefined : confirm(holdingId);
      return <RowActions row={item} onChanged={refresh} onConfirm={onConfirm} />;
    }
    const onConfirm = readOnly ? undefined : confirm;
    return { baseCurrency, today, rowAction, onConfirm, onEdited: refresh, renderActions };
  }, [rows, baseCurrency, today, rowAction, readOnly, confirm, refresh]);
}
