import { useDataTable } from '@orvelle/ui/hooks/use-data-table.ts';
import { AdminDataTable } from '@orvelle/ui/screens/_shared/table/admin-data-table.tsx';
import { createDataTableColumnHelper } from '@orvelle/ui/screens/_shared/table/data-table-features.ts';
import { DataTableColumnHeader } from '@orvelle/ui/screens/_shared/table/sort-headers.tsx';
import { Users } from 'lucide-react';
import { useState } from 'react';
import type { Person } from './people.ts';

const column = createDataTableColumnHelper<Person>();
const columns = column.columns([
  column.accessor('name', {
    header: ({ column }) => <DataTableColumnHeader column={column} title="Name" />,
    meta: { className: 'font-medium' },
  }),
  column.accessor('email', {
    header: ({ column }) => <DataTableColumnHeader column={column} title="Email" />,
    enableSorting: false,
  }),
  column.accessor('holdings', {
    header: ({ column }) => <DataTableColumnHeader column={column} title="Holdings" />,
    meta: { className: 'figures text-right' },
  }),
]);

export function LocalTable({ people, isLoading }: { people: Person[]; isLoading?: boolean }) {
  const [pageIndex, setPageIndex] = useState(0);
  const [pageSize, setPageSize] = useState(10);
  const pagination = { pageIndex, pageSize };
  const table = useDataTable({ data: people, columns, manualPagination: false, pagination });

  return (
    <AdminDataTable
      {...pagination}
      table={table}
      totalItems={people.length}
      onPageIndexChangeAction={setPageIndex}
      onPageSizeChangeAction={setPageSize}
      isLoading={isLoading}
      emptyIcon={Users}
      emptyText="No users found"
      emptyHint="People appear here once they sign up."
    />
  );
}
