import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatMoney, formatPercent } from '@orvelle/app-core/wealth/format.ts';
import { initials } from '@orvelle/utils/helpers/initials.ts';
import type { MembersAnswer, OwnerParty } from '@orvelle/wealth/wire/owners.ts';
import { Plus } from 'lucide-react';
import { useState } from 'react';
import { Avatar, AvatarFallback, AvatarImage } from '../../ui/avatar.tsx';
import { Button } from '../../ui/button.tsx';
import { Card, CardContent, CardHeader } from '../../ui/card.tsx';
import { PageHeader } from '../../ui/page.tsx';
import { RULED_LIST } from '../frame/titled-card.tsx';
import { useMoneyOptions } from '../use-money-options.ts';
import { useWorkspaceAccess } from '../workspace-access.tsx';
import { AddOwnerDialog } from './add-owner-dialog.tsx';

interface OwnersViewProps extends MembersAnswer {
  /** The signed-in user's picture. */
  holderImage?: string | null;
}

/** A co-owner is a party on the books, not an account with access. */
export function OwnersView({ parties, baseCurrency, holderImage = null }: OwnersViewProps) {
  const t = useTranslations();
  const { readOnly } = useWorkspaceAccess();
  const [isAdding, setIsAdding] = useState(false);
  const holderFirst = parties.toSorted((a, b) => Number(!a.userId) - Number(!b.userId));
  return (
    <div className="flex flex-col gap-6">
      <PageHeader description={t('wealth.members.description')} />
      <Card>
        {!readOnly && (
          <CardHeader className="justify-end">
            <Button size="sm" onClick={() => setIsAdding(true)}>
              <Plus />
              {t('wealth.members.add')}
            </Button>
          </CardHeader>
        )}
        <CardContent>
          <ul className={RULED_LIST}>
            {holderFirst.map((party) => (
              <OwnerRow
                key={party.id}
                party={party}
                baseCurrency={baseCurrency}
                image={party.userId ? holderImage : null}
              />
            ))}
          </ul>
        </CardContent>
      </Card>
      <AddOwnerDialog open={isAdding} onOpenChange={setIsAdding} />
    </div>
  );
}

function OwnerRow({
  party,
  baseCurrency,
  image,
}: {
  party: OwnerParty;
  baseCurrency: string;
  image: string | null;
}) {
  const { label, sharePct, netWorth } = party;
  const t = useTranslations();
  const options = useMoneyOptions();
  const pct = sharePct && formatPercent(sharePct, { locale: options.locale, maximumFractionDigits: 0 });
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-1">
      <Avatar aria-hidden>
        {image && <AvatarImage src={image} alt="" />}
        <AvatarFallback>{initials(label)}</AvatarFallback>
      </Avatar>
      <div className="min-w-0 grow basis-32">
        <p title={label} className="truncate font-medium">
          {label}
        </p>
        <p className="text-muted-foreground">{t(`wealth.members.kind.${party.kind}`)}</p>
      </div>
      <div className="figures ml-auto flex flex-wrap justify-end gap-x-3 text-right">
        <p className="min-w-24 text-muted-foreground">{pct && t('wealth.members.share', { pct })}</p>
        <p className="min-w-36 font-medium">
          {netWorth == null ? party.band : formatMoney(netWorth, baseCurrency, options)}
        </p>
      </div>
    </li>
  );
}
