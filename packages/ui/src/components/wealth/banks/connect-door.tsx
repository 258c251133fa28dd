import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatCreditsAsMoney } from '@orvelle/utils/helpers/credits.ts';
import { needsOwnAppSetup } from '@orvelle/wealth/banks/own-app.ts';
import { isFreeCredits, quotedAccountPrice } from '@orvelle/wealth/banks/prices.ts';
import type { BanksOverview } from '@orvelle/wealth/wire/banks.ts';
import { Landmark } from 'lucide-react';
import { Button } from '../../ui/button.tsx';
import { InfoControl } from '../figures/info-control.tsx';
import { AddCreditsLink } from './add-credits-link.tsx';

interface ConnectDoorProps {
  overview: BanksOverview;
  onOpen(): void;
  variant?: 'default' | 'outline';
}

export function ConnectDoor({ overview, onOpen, variant }: ConnectDoorProps) {
  const t = useTranslations();
  const needsSetup = needsOwnAppSetup(overview);
  if (!needsSetup && overview.countries.length === 0) return null;
  if (!needsSetup && !overview.credits.enoughForOneAccount) {
    return <AddCreditsLink variant={variant} label={t('wealth.banks.add_credits')} />;
  }
  return (
    <Button
      variant={variant}
      size="sm"
      data-testid={needsSetup ? 'connected-banks-setup' : 'connected-banks-connect'}
      onClick={onOpen}
    >
      <Landmark aria-hidden />
      {t(needsSetup ? 'wealth.banks.own_app.setup' : 'wealth.banks.connect')}
    </Button>
  );
}

export function EmptyBanks({ overview, onConnect }: { overview: BanksOverview; onConnect(): void }) {
  const t = useTranslations();
  const price = quotedAccountPrice(overview.countries, overview.defaultCountry);
  const amount = formatCreditsAsMoney(price ?? 0);
  return (
    <div data-testid="connected-banks-empty" className="flex flex-col items-center gap-3 py-2 text-center">
      <Landmark aria-hidden className="size-5 text-muted-foreground" />
      <div className="flex flex-col items-center gap-1 text-balance">
        <p>{t('wealth.banks.empty_body')}</p>
        {price !== null && !isFreeCredits(price) && (
          <p className="figures flex items-center gap-1 text-muted-foreground">
            {t('wealth.banks.price_line', { amount })}
            <InfoControl label={t('wealth.banks.price_info_label')}>
              {t('wealth.banks.price_info')}
            </InfoControl>
          </p>
        )}
        {price !== null && !overview.credits.enoughForOneAccount && (
          <p className="figures text-warning">{t('wealth.banks.short_credits', { amount })}</p>
        )}
      </div>
      <ConnectDoor overview={overview} onOpen={onConnect} />
    </div>
  );
}
