import { useTDynamic, useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { superclassLabelKey } from '@orvelle/app-core/wealth/presentation.ts';
import {
  ASSET_SUPERCLASSES,
  LIABILITY_SUPERCLASSES,
  SUPERCLASSES,
  type Superclass,
} from '@orvelle/wealth/vocab/superclasses.ts';
import { useId, useState } from 'react';
import { Button } from '../../ui/button.tsx';
import { Field, FieldLabel } from '../../ui/field.tsx';
import {
  Select,
  SelectContent,
  SelectGroup,
  SelectItem,
  SelectLabel,
  SelectTrigger,
  SelectValue,
} from '../../ui/select.tsx';
import { SuperclassIcon } from '../../ui/superclass-icon.tsx';
import { AssistantHint } from './assistant-hint.tsx';

const SIDES = [
  { labelKey: 'wealth.manual.custom_assets', superclasses: ASSET_SUPERCLASSES },
  { labelKey: 'wealth.manual.custom_liabilities', superclasses: LIABILITY_SUPERCLASSES },
];

interface CustomTypeBoxProps {
  label: string;
  isBusy: boolean;
  onCreate(superclass: Superclass): void;
  onBack(): void;
}

export function CustomTypeBox({ label, isBusy, onCreate, onBack }: CustomTypeBoxProps) {
  const t = useTranslations();
  const translate = useTDynamic();
  const selectId = useId();
  const [superclass, setSuperclass] = useState<Superclass | null>(null);
  const labelOf = (value: Superclass) => translate(superclassLabelKey(value));

  return (
    <div className="squircle-lg grid grid-cols-1 gap-4 border p-4">
      <p className="font-semibold wrap-break-word">{t('wealth.manual.custom_title', { label })}</p>
      <Field>
        <FieldLabel htmlFor={selectId}>{t('wealth.manual.custom_class_label')}</FieldLabel>
        <Select
          items={SUPERCLASSES.map((value) => ({ value, label: labelOf(value) }))}
          value={superclass}
          onValueChange={setSuperclass}
        >
          <SelectTrigger id={selectId} className="w-full" autoFocus>
            <SelectValue placeholder={t('wealth.manual.custom_class_placeholder')} />
          </SelectTrigger>
          <SelectContent>
            {SIDES.map(({ labelKey, superclasses }) => (
              <SelectGroup key={labelKey}>
                <SelectLabel>{translate(labelKey)}</SelectLabel>
                {superclasses.map((value) => (
                  <SelectItem key={value} value={value}>
                    <SuperclassIcon superclass={value} />
                    {labelOf(value)}
                  </SelectItem>
                ))}
              </SelectGroup>
            ))}
          </SelectContent>
        </Select>
      </Field>
      <div className="flex flex-wrap gap-2">
        <Button
          size="sm"
          disabled={superclass === null}
          loading={isBusy}
          onClick={() => superclass && onCreate(superclass)}
        >
          {t('wealth.manual.custom_save')}
        </Button>
        <Button variant="ghost" size="sm" onClick={onBack}>
          {t('wealth.manual.custom_back')}
        </Button>
      </div>
      <AssistantHint />
    </div>
  );
}
