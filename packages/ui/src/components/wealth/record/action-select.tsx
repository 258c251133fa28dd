import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import {
  type RecordHoldingFacts,
  recordActionGroups,
  recordActionLabelKey,
} from '@orvelle/app-core/wealth/record/record-actions.ts';
import { RECORD_ACTIONS, type RecordAction } from '@orvelle/wealth/vocab/holding-writes.ts';
import { SelectGroup, SelectLabel } from '../../ui/select.tsx';
import { SelectField, SelectOptions } from '../../ui/select-field.tsx';

interface ActionSelectProps {
  holding: RecordHoldingFacts;
  action: RecordAction;
  onChange: (action: RecordAction) => void;
}

export function ActionSelect({ holding, action, onChange }: ActionSelectProps) {
  const t = useTranslations();
  const { everyday, more } = recordActionGroups(holding);
  const optionOf = (value: RecordAction) => ({ value, label: t(recordActionLabelKey(value)) });
  return (
    <SelectField
      label={t('wealth.holding.action_label')}
      options={RECORD_ACTIONS.map(optionOf)}
      value={action}
      onChange={onChange}
    >
      <SelectOptions options={everyday.map(optionOf)} />
      <SelectGroup>
        <SelectLabel>{t('wealth.holding.action_more')}</SelectLabel>
        <SelectOptions options={more.map(optionOf)} />
      </SelectGroup>
    </SelectField>
  );
}
