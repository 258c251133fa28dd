import { Checkbox } from '@orvelle/ui/components/ui/checkbox.tsx';
import { Field, FieldDescription, FieldError, FieldLabel } from '@orvelle/ui/components/ui/field.tsx';
import { Input } from '@orvelle/ui/components/ui/input.tsx';
import {
  InputGroup,
  InputGroupAddon,
  InputGroupButton,
  InputGroupInput,
  InputGroupTextarea,
} from '@orvelle/ui/components/ui/input-group.tsx';
import { Label } from '@orvelle/ui/components/ui/label.tsx';
import { NativeSelect } from '@orvelle/ui/components/ui/native-select.tsx';
import { SegmentedChoice } from '@orvelle/ui/components/ui/segmented-choice.tsx';
import { Switch } from '@orvelle/ui/components/ui/switch.tsx';
import { Textarea } from '@orvelle/ui/components/ui/textarea.tsx';
import { ArrowUp, Paperclip, Search, TextCursorInput, X } from 'lucide-react';
import { type ComponentProps, useState } from 'react';
import type { Section } from '../section.ts';
import { Specimen } from '../specimen.tsx';

export const section: Section = { title: 'Fields', icon: TextCursorInput, Specimens };

function Inputs() {
  return (
    <Specimen title="Input" className="gap-5">
      <Field>
        <FieldLabel htmlFor="holding">Name</FieldLabel>
        <Input id="holding" placeholder="Summer cabin" />
        <FieldDescription>
          Only you and your <a href="#fields">workspace</a> see it.
        </FieldDescription>
      </Field>
      <Field>
        <FieldLabel htmlFor="amount">Amount</FieldLabel>
        <Input id="amount" aria-invalid defaultValue="12,4,00" />
        <FieldError errors={['Type a number, 3.5k or €1,200']} />
      </Field>
      <Field data-disabled>
        <FieldLabel htmlFor="email">Email</FieldLabel>
        <Input id="email" disabled defaultValue="nora@lindqvist.example" />
      </Field>
      <Input type="file" aria-label="Statement" />
    </Specimen>
  );
}

function LongerInputs() {
  return (
    <Specimen title="Textarea and native select" className="gap-5">
      <Field>
        <FieldLabel htmlFor="note">Note</FieldLabel>
        <Textarea id="note" placeholder="Grows with what you write" />
      </Field>
      <Field data-invalid>
        <FieldLabel htmlFor="currency">Currency</FieldLabel>
        <NativeSelect id="currency" aria-invalid>
          <option>Swedish krona</option>
          <option>Euro</option>
        </NativeSelect>
        <FieldError
          errors={['The account is kept in euros.', { message: 'No rate is known for this day.' }]}
        />
      </Field>
      <NativeSelect aria-label="Country" disabled>
        <option>Sweden</option>
      </NativeSelect>
    </Specimen>
  );
}

function Groups() {
  return (
    <Specimen title="Input group" className="gap-5">
      <InputGroup>
        <InputGroupInput aria-label="Value" className="figures" defaultValue="1642800" />
        <InputGroupAddon align="inline-end">SEK</InputGroupAddon>
      </InputGroup>
      <InputGroup>
        <InputGroupInput aria-label="Share" aria-invalid defaultValue="140" />
        <InputGroupAddon align="inline-end">
          %<InputGroupButton>Reset</InputGroupButton>
        </InputGroupAddon>
      </InputGroup>
      <InputGroup variant="toolbar">
        <InputGroupInput aria-label="Search" placeholder="Search name, account or ticker" />
        <InputGroupAddon>
          <Search />
        </InputGroupAddon>
        <InputGroupAddon align="inline-end">
          <InputGroupButton size="icon-xs" aria-label="Clear">
            <X />
          </InputGroupButton>
        </InputGroupAddon>
      </InputGroup>
      <InputGroup>
        <InputGroupAddon align="block-start">December statements</InputGroupAddon>
        <InputGroupTextarea aria-label="Message" placeholder="Type a message" />
        <InputGroupAddon align="block-end">
          <InputGroupButton size="sm" variant="outline">
            <Paperclip />
            Attach
          </InputGroupButton>
          <InputGroupButton size="icon-sm" variant="default" aria-label="Send" className="ml-auto">
            <ArrowUp />
          </InputGroupButton>
        </InputGroupAddon>
      </InputGroup>
    </Specimen>
  );
}

const TOGGLE_STATES = {
  Off: {},
  On: { defaultChecked: true },
  Invalid: { 'aria-invalid': true },
  Disabled: { disabled: true, defaultChecked: true },
};

function Toggles() {
  const states = Object.entries(TOGGLE_STATES);
  return (
    <Specimen title="Checkbox and switch" className="gap-5">
      <div className="grid w-full grid-cols-[auto_1fr_auto_auto] items-center gap-x-6 gap-y-4">
        {states.map(([name, state]) => (
          <div key={name} className="contents">
            <Checkbox id={name} {...state} />
            <Label htmlFor={name} className="-ml-3">
              {name}
            </Label>
            <Switch aria-label={name} {...state} />
            <Switch aria-label={`${name}, small`} size="sm" {...state} />
          </div>
        ))}
      </div>
      <Field orientation="horizontal">
        <Checkbox id="some" indeterminate />
        <FieldLabel htmlFor="some">Some of the rows</FieldLabel>
      </Field>
      <FieldLabel>
        <Field orientation="horizontal">
          <Checkbox defaultChecked />
          Remind me when a value is due
        </Field>
      </FieldLabel>
      <div className="@container/field-group w-full">
        <Field orientation="responsive">
          <FieldLabel htmlFor="launch">Open at login</FieldLabel>
          <Switch id="launch" />
        </Field>
      </div>
    </Specimen>
  );
}

type ChoiceProps = Omit<ComponentProps<typeof SegmentedChoice>, 'onChange'>;

function Choice({ value: initial, ...props }: ChoiceProps) {
  const [value, setValue] = useState(initial);
  return <SegmentedChoice {...props} value={value} onChange={setValue} />;
}

const optionsOf = (...labels: string[]) => labels.map((label) => ({ value: label, label }));

function Choices() {
  const visibilities = [
    ...optionsOf('Private', 'Unlisted'),
    { value: 'Public', label: 'Public', badge: 'New' },
  ];
  return (
    <Specimen title="Segmented choice" className="gap-5">
      <Choice label="Reinvest" value={null} options={optionsOf('Yes', 'No', 'Not sure')} />
      <Choice label="Visibility" value="Private" options={visibilities} />
      <Choice label="Customer" value="Personal" options={optionsOf('Personal', 'Business')} disabled />
      <Choice label="Range" value="1Y" size="sm" options={optionsOf('1M', '3M', '6M', '1Y', '5Y', 'All')} />
    </Specimen>
  );
}

function Specimens() {
  return (
    <>
      <Inputs />
      <LongerInputs />
      <Groups />
      <Toggles />
      <Choices />
    </>
  );
}
