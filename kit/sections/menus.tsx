import { Button } from '@orvelle/ui/components/ui/button.tsx';
import {
  DropdownMenu,
  DropdownMenuCheckboxItem,
  DropdownMenuContent,
  DropdownMenuGroup,
  DropdownMenuItem,
  DropdownMenuLabel,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '@orvelle/ui/components/ui/dropdown-menu.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '@orvelle/ui/components/ui/popover.tsx';
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
  SelectValue,
} from '@orvelle/ui/components/ui/select.tsx';
import { SuperclassIcon } from '@orvelle/ui/components/ui/superclass-icon.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from '@orvelle/ui/components/ui/tooltip.tsx';
import {
  Archive,
  CalendarClock,
  ChevronDown,
  CircleCheck,
  Ellipsis,
  MessageCircle,
  Pencil,
  SquareMenu,
} from 'lucide-react';
import type { ComponentProps } from 'react';
import type { Section } from '../section.ts';
import { Specimen } from '../specimen.tsx';

export const section: Section = { title: 'Menus and selects', icon: SquareMenu, Specimens };

function Specimens() {
  return (
    <>
      <Specimen title="Menus">
        <RowMenu />
        <ColumnsMenu />
      </Specimen>
      <Specimen title="Popover">
        <Popover>
          <PopoverTrigger render={<Button variant="outline" />}>Where is this from?</PopoverTrigger>
          <PopoverContent aria-label="Source">
            <p className="font-medium">Statement of Sep 26, 2026</p>
            <p className="text-muted-foreground">Read from a screenshot you sent.</p>
          </PopoverContent>
        </Popover>
      </Specimen>
      <Specimen title="Selects">
        <TypeSelect aria-label="Type" value="VEHICLE" className="w-48" />
        <TypeSelect aria-label="Small" size="sm" />
        <TypeSelect aria-label="Invalid" aria-invalid />
        <TypeSelect aria-label="Disabled" value="CASH" disabled />
        <CurrencySelect />
      </Specimen>
      <Specimen title="Tooltips">
        {(['top', 'right', 'bottom', 'left'] as const).map((side) => (
          <Tooltip key={side}>
            <TooltipTrigger render={<Button variant="outline" />}>Hint {side}</TooltipTrigger>
            <TooltipContent side={side}>Price updated daily</TooltipContent>
          </Tooltip>
        ))}
      </Specimen>
    </>
  );
}

function RowMenu() {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="ghost" size="icon-sm" aria-label="More" />}>
        <Ellipsis />
      </DropdownMenuTrigger>
      <DropdownMenuContent>
        <DropdownMenuGroup>
          <DropdownMenuItem>
            <Pencil />
            Record value
          </DropdownMenuItem>
          <DropdownMenuItem disabled>
            <CircleCheck />
            Still correct
          </DropdownMenuItem>
          <DropdownMenuItem>
            <MessageCircle />
            Ask in chat
          </DropdownMenuItem>
          <DropdownMenuItem>
            <CalendarClock />
            Set update reminder
          </DropdownMenuItem>
          <DropdownMenuItem inset>Rename</DropdownMenuItem>
        </DropdownMenuGroup>
        <DropdownMenuSeparator />
        <DropdownMenuItem variant="destructive">
          <Archive />
          Archive
        </DropdownMenuItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

function ColumnsMenu() {
  return (
    <DropdownMenu>
      <DropdownMenuTrigger render={<Button variant="outline" />}>
        Columns
        <ChevronDown />
      </DropdownMenuTrigger>
      <DropdownMenuContent>
        <DropdownMenuLabel>Toggle columns</DropdownMenuLabel>
        <DropdownMenuCheckboxItem defaultChecked>Value</DropdownMenuCheckboxItem>
        <DropdownMenuCheckboxItem defaultChecked>Updated</DropdownMenuCheckboxItem>
        <DropdownMenuCheckboxItem>Account</DropdownMenuCheckboxItem>
      </DropdownMenuContent>
    </DropdownMenu>
  );
}

const TYPES = [
  { value: 'CASH', label: 'Cash', side: 'Assets' },
  { value: 'VEHICLE', label: 'Vehicles', side: 'Assets' },
  { value: 'REAL_ESTATE', label: 'Real estate', side: 'Assets' },
  { value: 'MORTGAGE', label: 'Mortgage', side: 'Owed' },
  { value: 'STUDENT_LOAN', label: 'Student loans', side: 'Owed' },
] as const;

function TypeSelect({ value, ...trigger }: ComponentProps<typeof SelectTrigger> & { value?: string }) {
  return (
    <Select items={TYPES} defaultValue={value}>
      <SelectTrigger {...trigger}>
        <SelectValue placeholder="Choose" />
      </SelectTrigger>
      <SelectContent>
        {['Assets', 'Owed'].map((side) => (
          <SelectGroup key={side}>
            <SelectLabel>{side}</SelectLabel>
            {TYPES.filter((type) => type.side === side).map((type) => (
              <SelectItem key={type.value} value={type.value}>
                <SuperclassIcon superclass={type.value} />
                {type.label}
              </SelectItem>
            ))}
          </SelectGroup>
        ))}
      </SelectContent>
    </Select>
  );
}

function CurrencySelect() {
  return (
    <Select defaultValue="EUR">
      <SelectTrigger aria-label="Currency">
        <SelectValue />
      </SelectTrigger>
      <SelectContent>
        {Intl.supportedValuesOf('currency').map((code) => (
          <SelectItem key={code} value={code}>
            {code}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  );
}
