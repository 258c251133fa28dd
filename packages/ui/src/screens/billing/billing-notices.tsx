import type { CheckoutStatus } from '@orvelle/app-core/billing/use-checkout-return.ts';
import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { CircleCheck, Info, TriangleAlert } from 'lucide-react';
import { Alert, AlertDescription, AlertTitle } from '../../components/ui/alert.tsx';

const CHECKOUT_LOOKS = {
  success: { Icon: CircleCheck, className: 'border-primary/30 bg-primary/6 text-primary' },
  cancelled: { Icon: TriangleAlert, className: 'border-warning/30 bg-warning/6 text-warning' },
};

export function CheckoutStatusBanner({ status }: { status: CheckoutStatus | null }) {
  const t = useTranslations('screens.billing');
  if (!status) return null;
  const { Icon, className } = CHECKOUT_LOOKS[status];
  return (
    <Alert className={className}>
      <Icon aria-hidden />
      <AlertTitle>{t(`checkout_${status}`)}</AlertTitle>
      <AlertDescription>{t(`checkout_${status}_description`)}</AlertDescription>
    </Alert>
  );
}

interface OwnerFundedNoticeProps {
  ownerName: string | null;
  hasCredits: boolean;
  creditsEnabled: boolean;
}

export function OwnerFundedNotice({ ownerName, hasCredits, creditsEnabled }: OwnerFundedNoticeProps) {
  const t = useTranslations('screens.billing.owner_funded');
  return (
    <Alert role="note">
      <Info aria-hidden className="text-muted-foreground" />
      <AlertTitle>{t('title')}</AlertTitle>
      <AlertDescription>
        <p className="wrap-anywhere">
          {ownerName ? t('description', { owner: ownerName }) : t('description_unknown')}
        </p>
        {creditsEnabled && !hasCredits && <p className="font-medium text-warning">{t('no_credits')}</p>}
      </AlertDescription>
    </Alert>
  );
}
