import { Button } from '@orvelle/ui/components/ui/button.tsx';
import {
  Command,
  CommandDialog,
  CommandEmpty,
  CommandGroup,
  CommandInput,
  CommandItem,
  CommandList,
} from '@orvelle/ui/components/ui/command.tsx';
import { ConfirmDialog } from '@orvelle/ui/components/ui/confirm-dialog.tsx';
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '@orvelle/ui/components/ui/dialog.tsx';
import { Kbd } from '@orvelle/ui/components/ui/kbd.tsx';
import {
  Select,
  SelectContent,
  SelectItem,
  SelectTrigger,
  SelectValue,
} from '@orvelle/ui/components/ui/select.tsx';
import {
  Sheet,
  SheetContent,
  SheetDescription,
  SheetHeader,
  SheetTitle,
} from '@orvelle/ui/components/ui/sheet.tsx';
import { AppWindow, ChartLine, House, Layers, PanelRight, Plus, SunMoon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { Section } from '../section.ts';
import { Specimen } from '../specimen.tsx';

export const section: Section = { title: 'Dialogs and sheets', icon: AppWindow, Specimens };

type OpenState = { open: boolean; onOpenChange: (open: boolean) => void };

function Opener({ label, children }: { label: string; children: (state: OpenState) => ReactNode }) {
  const [open, onOpenChange] = useState(false);
  return (
    <>
      <Button variant="outline" aria-haspopup="dialog" onClick={() => onOpenChange(true)}>
        {label}
      </Button>
      {children({ open, onOpenChange })}
    </>
  );
}

function Specimens() {
  return (
    <>
      <Specimen title="Dialogs">
        <Opener label="Dialog">{(state) => <ReminderDialog {...state} />}</Opener>
        <Opener label="Long dialog">{(state) => <LongDialog {...state} />}</Opener>
        <Opener label="Palette">
          {(state) => (
            <CommandDialog {...state}>
              <Commands onSelect={() => state.onOpenChange(false)} />
            </CommandDialog>
          )}
        </Opener>
      </Specimen>
      <Specimen title="Confirmations">
        <Opener label="Confirm">{(state) => <ArchiveQuestion {...state} />}</Opener>
        <Opener label="Destructive">{(state) => <ArchiveQuestion {...state} destructive />}</Opener>
        <Opener label="Busy">{(state) => <ArchiveQuestion {...state} destructive busy />}</Opener>
      </Specimen>
      <Specimen title="Command list" className="block">
        <Command label="Commands" className="shadow-card">
          <Commands />
        </Command>
      </Specimen>
      <Specimen title="Sheets">
        {(['right', 'left', 'top', 'bottom'] as const).map((side) => (
          <Opener key={side} label={`Sheet ${side}`}>
            {(state) => (
              <Sheet {...state}>
                <SheetContent side={side}>
                  <SheetHeader>
                    <SheetTitle>Nora Lindqvist</SheetTitle>
                    <SheetDescription>Member since March 2024</SheetDescription>
                  </SheetHeader>
                </SheetContent>
              </Sheet>
            )}
          </Opener>
        ))}
      </Specimen>
    </>
  );
}

const CADENCES = ['Every month', 'Every 3 months', 'Every year'];

function ReminderDialog(state: OpenState) {
  const close = () => state.onOpenChange(false);
  return (
    <Dialog {...state}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>Set update reminder</DialogTitle>
          <DialogDescription>How often should the summer cabin be checked?</DialogDescription>
        </DialogHeader>
        <Select defaultValue="Every 3 months">
          <SelectTrigger aria-label="Cadence" className="w-full">
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            {CADENCES.map((cadence) => (
              <SelectItem key={cadence} value={cadence}>
                {cadence}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
        <DialogFooter>
          <Button variant="ghost" onClick={close}>
            Cancel
          </Button>
          <Button onClick={close}>Save</Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  );
}

function LongDialog(state: OpenState) {
  return (
    <Dialog {...state}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>What Nordbank shares once you have connected your accounts</DialogTitle>
          <DialogDescription>
            You can end this at any time in the <a href="#dialogs">settings</a>.
          </DialogDescription>
        </DialogHeader>
        <p>{'Balances and transactions are read once a day, and nothing is ever paid. '.repeat(40)}</p>
        <DialogFooter showCloseButton />
      </DialogContent>
    </Dialog>
  );
}

function ArchiveQuestion(props: OpenState & { destructive?: boolean; busy?: boolean }) {
  return (
    <ConfirmDialog
      title="Archive Summer cabin?"
      description="It leaves your net worth from today. Its history stays."
      confirmLabel="Archive"
      cancelLabel="Cancel"
      onConfirm={() => props.onOpenChange(false)}
      {...props}
    />
  );
}

function Commands({ onSelect }: { onSelect?: () => void }) {
  return (
    <>
      <CommandInput placeholder="Type a command or search..." />
      <CommandList>
        <CommandEmpty>No results found.</CommandEmpty>
        <CommandGroup heading="Navigation">
          <CommandItem onSelect={onSelect}>
            <House />
            Dashboard
          </CommandItem>
          <CommandItem onSelect={onSelect}>
            <ChartLine />
            Investments
          </CommandItem>
          <CommandItem onSelect={onSelect}>
            <Layers />
            Holdings
          </CommandItem>
        </CommandGroup>
        <CommandGroup heading="Actions">
          <CommandItem onSelect={onSelect}>
            <Plus />
            New chat<Kbd className="ml-auto">Ctrl N</Kbd>
          </CommandItem>
          <CommandItem disabled>
            <PanelRight />
            Open side panel
          </CommandItem>
          <CommandItem onSelect={onSelect}>
            <SunMoon />
            Toggle theme
          </CommandItem>
        </CommandGroup>
      </CommandList>
    </>
  );
}
