import { Checkbox } from '../../../components/ui/checkbox.tsx';
import { createDataTableColumnHelper, type DataTableRecord } from './data-table-features.ts';

/** The column of checkboxes, with the accessible names of the header's and of each row's. */
export function selectionColumn<Item extends DataTableRecord>(labels: {
  all: string;
  row: (item: Item) => string;
}) {
  return createDataTableColumnHelper<Item>().display({
    id: 'select',
    header({ table }) {
      const isAllSelected = table.getIsAllPageRowsSelected();
      return (
        <Checkbox
          aria-label={labels.all}
          checked={isAllSelected}
          indeterminate={!isAllSelected && table.getIsSomePageRowsSelected()}
          onCheckedChange={(isChecked) => table.toggleAllPageRowsSelected(isChecked)}
        />
      );
    },
    cell: ({ row }) => (
      <Checkbox
        aria-label={labels.row(row.original)}
        checked={row.getIsSelected()}
        onCheckedChange={(isChecked) => row.toggleSelected(isChecked)}
      />
    ),
  });
}
