import {
  Accordion,
  AccordionContent,
  AccordionItem,
  AccordionTrigger,
} from '@orvelle/ui/components/ui/accordion.tsx';
import { Button } from '@orvelle/ui/components/ui/button.tsx';
import { Card, CardAction, CardHeader, CardTitle } from '@orvelle/ui/components/ui/card.tsx';
import {
  Collapsible,
  CollapsibleContent,
  CollapsibleTrigger,
} from '@orvelle/ui/components/ui/collapsible.tsx';
import { ScrollArea } from '@orvelle/ui/components/ui/scroll-area.tsx';
import { Tabs, TabsContent, TabsList, TabsTrigger } from '@orvelle/ui/components/ui/tabs.tsx';
import { ListCollapse } from 'lucide-react';
import type { Section } from '../section.ts';
import { Specimen } from '../specimen.tsx';

export const section: Section = { title: 'Tabs and disclosures', icon: ListCollapse, Specimens };

function Specimens() {
  return (
    <>
      {(['horizontal', 'vertical'] as const).flatMap((orientation) =>
        (['default', 'line'] as const).map((variant) => (
          <Specimen key={orientation + variant} title={`Tabs: ${variant}, ${orientation}`}>
            <Tabs defaultValue="friends" orientation={orientation} className="gap-4">
              <TabsList variant={variant}>
                <TabsTrigger value="friends">Friends</TabsTrigger>
                <TabsTrigger value="boards">Boards</TabsTrigger>
                <TabsTrigger value="profile" disabled>
                  Profile
                </TabsTrigger>
              </TabsList>
              <TabsContent value="friends">Three friends share their change.</TabsContent>
              <TabsContent value="boards">You stand second this month.</TabsContent>
            </Tabs>
          </Specimen>
        )),
      )}
      <ChartRanges />
      <Disclosures />
      <Specimen title="Scroll area" className="block">
        <ScrollArea className="squircle h-40 shadow-card">
          {Array.from({ length: 12 }, (_, index) => 2026 - index).map((year) => (
            <p key={year} className="figures border-b px-4 py-3 last:border-b-0">
              Statement of {year}
            </p>
          ))}
        </ScrollArea>
      </Specimen>
    </>
  );
}

function ChartRanges() {
  return (
    <Specimen title="Small tabs beside a card's title" className="block">
      <Card>
        <CardHeader>
          <CardTitle>Value over time</CardTitle>
          <CardAction>
            <Tabs defaultValue="1Y">
              <TabsList size="sm" aria-label="Range">
                {['1M', '3M', '6M', '1Y', '5Y', 'All'].map((range) => (
                  <TabsTrigger key={range} value={range}>
                    {range}
                  </TabsTrigger>
                ))}
              </TabsList>
            </Tabs>
          </CardAction>
        </CardHeader>
      </Card>
    </Specimen>
  );
}

function Disclosures() {
  return (
    <>
      <Specimen title="Collapsible" className="block">
        <Collapsible>
          <CollapsibleTrigger render={<Button variant="outline" size="sm" />}>
            Show the reasoning
          </CollapsibleTrigger>
          <CollapsibleContent>
            <p className="pt-3 text-muted-foreground">One sale nearby is a hint, not a valuation.</p>
          </CollapsibleContent>
        </Collapsible>
      </Specimen>
      <Specimen title="Accordion" className="block">
        <Accordion defaultValue={['sign-in']}>
          <AccordionItem value="sign-in">
            <AccordionTrigger>How do I sign in?</AccordionTrigger>
            <AccordionContent className="text-muted-foreground">
              <p>Your browser opens and asks you to allow it.</p>
              <p>
                You can end the access in the <a href="#tabs">settings</a>.
              </p>
            </AccordionContent>
          </AccordionItem>
          <AccordionItem value="reach">
            <AccordionTrigger>What can it change?</AccordionTrigger>
            <AccordionContent className="text-muted-foreground">Only what you approve.</AccordionContent>
          </AccordionItem>
          <AccordionItem value="later" disabled>
            <AccordionTrigger>Not available yet</AccordionTrigger>
          </AccordionItem>
        </Accordion>
      </Specimen>
    </>
  );
}
