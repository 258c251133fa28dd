import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { EmptyState } from '@orvelle/ui/components/ui/empty-state.tsx';
import { FailureCard } from '@orvelle/ui/components/ui/failure-card.tsx';
import { Inbox, Plus, Search } from 'lucide-react';
import type { Section } from '../section.ts';
import { Specimen } from '../specimen.tsx';

export const section: Section = { title: 'Empty states', icon: Inbox, Specimens };

function Specimens() {
  return (
    <>
      {(['panel', 'card', 'bare'] as const).flatMap((variant) =>
        (['default', 'compact'] as const).map((size) => (
          <Specimen key={variant + size} title={`${variant}, ${size}`} className="block">
            <EmptyState
              variant={variant}
              size={size}
              icon={Inbox}
              title="No integration connected"
              description="Connect one and its data shows up here."
              action={
                <Button size="sm">
                  <Plus />
                  Connect
                </Button>
              }
            />
          </Specimen>
        )),
      )}
      <Specimen title="A failed read" className="block">
        <FailureCard
          title="We could not load your wealth"
          description="Nothing is lost. Try again in a moment."
          action={<Button variant="secondary">Try again</Button>}
        />
      </Specimen>
      <Specimen title="A title alone" className="grid grid-cols-1 gap-4">
        <EmptyState variant="card" size="compact" icon={Search} title="No holding matches “lighthouse”" />
        <EmptyState size="compact" tone="destructive" title="We could not load your holdings." />
      </Specimen>
    </>
  );
}
