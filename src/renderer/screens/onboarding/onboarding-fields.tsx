import { useTDynamic, useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import type { OnboardingInput } from '@orvelle/app-core/onboarding/onboarding-schema.ts';
import { Checkbox } from '@orvelle/ui/components/ui/checkbox.tsx';
import {
  FormControl,
  FormDescription,
  FormField,
  FormItem,
  FormLabel,
  FormMessage,
  useFormField,
} from '@orvelle/ui/components/ui/form.tsx';
import { Input } from '@orvelle/ui/components/ui/input.tsx';
import { Select, SelectContent, SelectTrigger, SelectValue } from '@orvelle/ui/components/ui/select.tsx';
import { SelectOptions } from '@orvelle/ui/components/ui/select-field.tsx';
import type { ComponentProps, ReactNode } from 'react';

interface Wording {
  label: string;
  hint?: string;
  isOptional?: boolean;
}

function Labelled({ label, hint, isOptional, children }: Wording & { children: ReactNode }) {
  const t = useTranslations();
  const tDynamic = useTDynamic();
  const messageKey = useFormField().error?.message;
  return (
    <FormItem className="grid-cols-1">
      <FormLabel>
        {label}
        {isOptional && <span className="font-normal text-muted-foreground">({t('common.optional')})</span>}
      </FormLabel>
      {children}
      {messageKey && <FormMessage>{tDynamic(messageKey)}</FormMessage>}
      {hint && <FormDescription>{hint}</FormDescription>}
    </FormItem>
  );
}

type TextName = 'name' | 'birthYear' | 'phone';
type TextFieldProps = Wording & Omit<ComponentProps<typeof Input>, 'name'> & { name: TextName };

export function TextField({ name, label, hint, isOptional, ...input }: TextFieldProps) {
  return (
    <FormField<OnboardingInput, TextName>
      name={name}
      render={({ field }) => (
        <Labelled label={label} hint={hint} isOptional={isOptional}>
          <FormControl>
            <Input {...input} {...field} />
          </FormControl>
        </Labelled>
      )}
    />
  );
}

interface SelectFieldProps extends Wording {
  name: 'country' | 'baseCurrency';
  items: readonly { value: string; label: string }[];
  placeholder?: string;
  onPicked?(): void;
}

export function SelectField({ name, items, placeholder, onPicked, ...wording }: SelectFieldProps) {
  return (
    <FormField<OnboardingInput, typeof name>
      name={name}
      render={({ field }) => (
        <Labelled {...wording}>
          <Select
            items={items}
            value={field.value || null}
            onValueChange={(value) => {
              onPicked?.();
              field.onChange(value);
            }}
          >
            <FormControl>
              <SelectTrigger ref={field.ref} className="w-full">
                <SelectValue placeholder={placeholder} />
              </SelectTrigger>
            </FormControl>
            <SelectContent align="start" className="max-h-[min(20rem,var(--available-height))]">
              <SelectOptions options={items} />
            </SelectContent>
          </Select>
        </Labelled>
      )}
    />
  );
}

export function ConsentField({ onChanged }: { onChanged(): void }) {
  const t = useTranslations('onboarding');
  return (
    <FormField<OnboardingInput, 'marketingOptIn'>
      name="marketingOptIn"
      render={({ field }) => (
        <FormItem className="grid-cols-[auto_1fr] items-center gap-x-3 gap-y-1 border-t pt-5">
          <FormControl>
            <Checkbox
              checked={field.value}
              onCheckedChange={(isChecked) => {
                onChanged();
                field.onChange(isChecked);
              }}
            />
          </FormControl>
          <FormLabel>{t('marketing_label')}</FormLabel>
          <FormDescription className="col-start-2">{t('marketing_description')}</FormDescription>
        </FormItem>
      )}
    />
  );
}
