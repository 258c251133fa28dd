import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { formatCompactMoney } from '@orvelle/app-core/wealth/format.ts';
import type { UnratedHolding } from '@orvelle/wealth/wire/investments.ts';
import { Pencil } from 'lucide-react';
import { useId } from 'react';
import { Button } from '../../ui/button.tsx';
import { InfoControl } from '../figures/info-control.tsx';
import { HoldingLink } from '../frame/holding-link.tsx';
import { TitledCard } from '../frame/titled-card.tsx';
import { InlineEditor } from '../inline-edit/inline-editor.tsx';
import { useMoneyOptions } from '../use-money-options.ts';
import { FoldedList } from './folded-list.tsx';

const MAX_UNRATED_ROWS = 5;

interface RowProps {
  baseCurrency: string;
}

export function NeedsRateCard({ holdings, ...row }: RowProps & { holdings: readonly UnratedHolding[] }) {
  const t = useTranslations();
  if (holdings.length === 0) return null;

  const title = t('wealth.investments.needs_rate');
  const rows = holdings.map((holding) => <UnratedRow key={holding.id} holding={holding} {...row} />);
  const foldedRows = rows.slice(MAX_UNRATED_ROWS);
  return (
    <TitledCard
      title={title}
      info={<InfoControl label={title}>{t('wealth.investments.needs_rate_caption')}</InfoControl>}
    >
      <FoldedList
        rows={rows.slice(0, MAX_UNRATED_ROWS)}
        foldedRows={foldedRows}
        foldLabel={t('wealth.investments.unrated_more', { count: foldedRows.length })}
      />
    </TitledCard>
  );
}

function UnratedRow({ holding, baseCurrency }: RowProps & { holding: UnratedHolding }) {
  const t = useTranslations();
  const options = useMoneyOptions();
  const nameId = useId();
  const addRate = t('wealth.investments.add_rate');
  return (
    <li className="flex flex-wrap items-center gap-x-3 gap-y-2">
      <div className="min-w-0 grow basis-32">
        <HoldingLink id={nameId} holdingId={holding.id} name={holding.name} />
        <p className="figures text-muted-foreground">
          {formatCompactMoney(holding.valueBase, baseCurrency, options)}
        </p>
      </div>
      <InlineEditor
        holdingId={holding.id}
        field="expectedAnnualReturn"
        initial=""
        suffix="%"
        hint={null}
        display={addRate}
        displayNode={
          <span className="icons flex items-center gap-1.5">
            <Pencil aria-hidden />
            {addRate}
          </span>
        }
        triggerRender={<Button variant="outline" size="sm" aria-describedby={nameId} />}
      />
    </li>
  );
}
