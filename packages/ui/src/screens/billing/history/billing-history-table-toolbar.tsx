import type { BillingHistoryRequest } from '@orvelle/app-core/billing/billing-reads.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { pricingConfig } from '@orvelle/config/pricing.ts';
import { Label } from '../../../components/ui/label.tsx';
import { Select, SelectContent, SelectTrigger, SelectValue } from '../../../components/ui/select.tsx';
import { SelectOptions } from '../../../components/ui/select-field.tsx';

type TypeFilter = BillingHistoryRequest['type'];

const FILTER_ID = 'billing-history-type-filter';
const CREDIT_TYPES = ['credit_purchase', 'credit_usage', 'credit_adjustment', 'recurring_credits'] as const;
const CHOICES: TypeFilter[] = [
  'all',
  ...(pricingConfig.credits.enabled ? CREDIT_TYPES : []),
  'plan_change',
  'refund',
];

interface BillingHistoryTableToolbarProps {
  typeFilter: TypeFilter;
  onTypeFilterChangeAction(type: TypeFilter): void;
}

export function BillingHistoryTableToolbar({
  typeFilter,
  onTypeFilterChangeAction,
}: BillingHistoryTableToolbarProps) {
  const t = useTranslations('screens.billingHistory');
  const labelOf = (type: TypeFilter) => (type === 'all' ? t('filters.all_types') : t(`log_types.${type}`));
  return (
    <>
      <Label htmlFor={FILTER_ID} className="font-normal text-muted-foreground">
        {t('filters.type')}
      </Label>
      <Select value={typeFilter} onValueChange={onTypeFilterChangeAction}>
        <SelectTrigger id={FILTER_ID} size="sm" className="w-50">
          <SelectValue>{labelOf}</SelectValue>
        </SelectTrigger>
        <SelectContent>
          <SelectOptions options={CHOICES.map((value) => ({ value, label: labelOf(value) }))} />
        </SelectContent>
      </Select>
    </>
  );
}
