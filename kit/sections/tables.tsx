import { EntityCell } from '@orvelle/ui/screens/_shared/table/entity-cell.tsx';
import { Table2 } from 'lucide-react';
import type { Section } from '../section.ts';
import { Specimen } from '../specimen.tsx';
import { LocalTable } from '../tables/local-table.tsx';
import { PEOPLE, type Person } from '../tables/people.ts';
import { ServedTable } from '../tables/served-table.tsx';

export const section: Section = { title: 'Tables', icon: Table2, Specimens };

const NOBODY: Person[] = [];

function Specimens() {
  const entity = { entityId: '7f3a9c21-58d4', entityType: 'user' };
  return (
    <>
      <Specimen title="Paged and sorted by the service" wide className="block">
        <ServedTable />
      </Specimen>
      <Specimen title="Paged and sorted on screen" wide className="block">
        <LocalTable people={PEOPLE} />
      </Specimen>
      <Specimen title="Loading" className="block">
        <LocalTable people={NOBODY} isLoading />
      </Specimen>
      <Specimen title="Empty" className="block">
        <LocalTable people={NOBODY} />
      </Specimen>
      <Specimen title="Entity cell: clickable, loading, by email, by id" wide className="gap-8">
        <EntityCell {...entity} entityName="Lindqvist household" entityType="organization" clickable />
        <EntityCell {...entity} entityName="Nora Lindqvist" clickable loading />
        <EntityCell {...entity} entityEmail="maja.ahlberg@ahlberg-revision-stockholm.example" />
        <EntityCell {...entity} entityType="api_key" />
      </Specimen>
    </>
  );
}
