import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { factLabel } from '@orvelle/app-core/wealth/fact-label.ts';
import { dialogRowStates, type RowState, VALUE_KEY } from '@orvelle/app-core/wealth/holding/fact-rows.ts';
import { isLive } from '@orvelle/app-core/wealth/holding/holding-actions.ts';
import { rateTargetOf } from '@orvelle/app-core/wealth/record/rate-target.ts';
import { Plus } from 'lucide-react';
import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { Button } from '../../../ui/button.tsx';
import { CadenceControl } from '../../freshness/cadence-control.tsx';
import { RateDialog } from '../../record/rate-dialog.tsx';
import { useWorkspaceAccess } from '../../workspace-access.tsx';
import { CADENCE_ANCHOR } from '../focus-cadence.ts';
import { HoldingCard } from '../holding-card.tsx';
import { rateLabelKey } from '../holding-facts.tsx';
import { useOfferedActions } from '../use-offered-actions.ts';
import { DailyPrice, type DailyPriceProps } from './daily-price.tsx';
import { DialogFact, FactLine } from './fact-line.tsx';
import { ADD_KEY, InlineFact } from './inline-fact.tsx';
import { useFactRows } from './use-fact-rows.ts';

interface FactsCardProps extends DailyPriceProps {
  /** The key of the row whose editor is open. */
  focusKey: string | null;
  onFocusKeyChange(key: string | null): void;
  onRecordValue(): void;
  onChangeCurrency(): void;
  onChangeAccount(): void;
  onChangeSecuredBy(): void;
  onChangeInside(): void;
}

/** Lists what is known or asked for. The other facts appear, each in its place, once the reader adds details. */
export function FactsCard(props: FactsCardProps) {
  const { detail, focusKey, onFocusKeyChange } = props;
  const t = useTranslations();
  const { readOnly } = useWorkspaceAccess();
  const list = useRef<HTMLDListElement>(null);
  const [wantsDetails, setWantsDetails] = useState(false);
  const rows = useFactRows(detail);
  const states = dialogRowStates(detail);
  const emptyRows = rows.filter(({ value, isAskedFor }) => value === null && (readOnly || !isAskedFor));
  const hasEmpty = emptyRows.length > 0 || Object.values(states).includes('empty');
  const isExpanded = !readOnly && (wantsDetails || emptyRows.some(({ key }) => key === focusKey));

  /** Lists the empty facts. The pressed button disappears, so the focus moves to the first new row. */
  function addDetails() {
    const buttons = () => [...(list.current?.querySelectorAll('button') ?? [])];
    const earlier = buttons();
    flushSync(() => setWantsDetails(true));
    buttons()
      .find((button) => !earlier.includes(button))
      ?.focus();
  }

  return (
    <HoldingCard title={t('wealth.holding.facts_title')}>
      <dl ref={list} className="last:mb-1.5">
        {detail.missing.includes(VALUE_KEY) && <MissingValue onRecord={props.onRecordValue} />}
        {rows
          .filter((row) => isExpanded || !emptyRows.includes(row))
          .map((row) => (
            <InlineFact
              key={`${row.field}:${row.key}`}
              holdingId={detail.id}
              row={row}
              open={focusKey === row.key}
              onOpenChange={(open) => onFocusKeyChange(open ? row.key : null)}
            />
          ))}
        <DialogFacts {...props} isExpanded={isExpanded} />
        <FactLine
          id={CADENCE_ANCHOR}
          tabIndex={-1}
          label={t('wealth.holding.cadence_row')}
          className="outline-none focus:**:data-[slot=select-trigger]:ring-3 focus:**:data-[slot=select-trigger]:ring-ring/50"
        >
          <CadenceControl
            holdingId={detail.id}
            cadence={detail.cadence}
            superclass={detail.type.superclass}
          />
        </FactLine>
      </dl>
      {hasEmpty && !readOnly && !isExpanded && (
        <Button variant="ghost" size="sm" className="my-3 -ml-3" onClick={addDetails}>
          <Plus aria-hidden />
          {t('wealth.holding.add_details')}
        </Button>
      )}
    </HoldingCard>
  );
}

function MissingValue({ onRecord }: { onRecord(): void }) {
  const t = useTranslations();
  return (
    <FactLine label={factLabel(VALUE_KEY, t)}>
      {useWorkspaceAccess().readOnly ? (
        t('wealth.date.unknown')
      ) : (
        <Button variant="link" className="h-6" onClick={() => onRecord()}>
          {t('wealth.holding.record')}
        </Button>
      )}
    </FactLine>
  );
}

const namesOf = (holdings: readonly { name: string }[]) =>
  holdings.map(({ name }) => name).join(', ') || null;

function DialogFacts({ isExpanded, ...props }: FactsCardProps & { isExpanded: boolean }) {
  const { detail } = props;
  const t = useTranslations();
  const offered = useOfferedActions(detail);
  const [isRateOpen, setIsRateOpen] = useState(false);
  const { rate, securedBy, inside, price } = dialogRowStates(detail);
  const shows = (state: RowState) => state === 'filled' || (state === 'empty' && isExpanded);

  return (
    <>
      {shows(rate) && (
        <DialogFact
          label={t(rateLabelKey(detail))}
          value={null}
          emptyVerbKey={ADD_KEY}
          onEdit={() => setIsRateOpen(true)}
        />
      )}
      {isLive(detail) && (
        <DialogFact
          label={t('wealth.holding.account_row')}
          value={detail.account?.name ?? null}
          emptyText={t('wealth.holding.account_none')}
          onEdit={props.onChangeAccount}
        />
      )}
      {shows(securedBy) && (
        <DialogFact
          label={t('wealth.holding.secured_by')}
          value={namesOf(detail.collateral.securedBy)}
          emptyText={t('wealth.holding.nothing_yet')}
          onEdit={props.onChangeSecuredBy}
        />
      )}
      {shows(inside) && (
        <DialogFact
          label={t('wealth.holding.inside_row')}
          value={namesOf(detail.children)}
          emptyText={t('wealth.holding.nothing_yet')}
          emptyVerbKey={ADD_KEY}
          onEdit={props.onChangeInside}
        />
      )}
      <DialogFact
        label={t('wealth.holding.currency_row')}
        value={detail.currency}
        onEdit={offered.has('changeCurrency') ? props.onChangeCurrency : undefined}
      />
      {shows(price) && (
        <FactLine label={t('wealth.holding.price_row')}>
          <DailyPrice {...props} />
        </FactLine>
      )}
      <RateDialog target={rateTargetOf(detail)} open={isRateOpen} onOpenChange={setIsRateOpen} />
    </>
  );
}
