import { useTranslations } from '@orvelle/app-core/i18n/use-translations.tsx';
import { feedPriceLine, linkedPriceState } from '@orvelle/app-core/wealth/instruments.ts';
import { MONEY_UNIT } from '@orvelle/app-core/wealth/quantity-wording.ts';
import type { MessageKey } from '@orvelle/i18n/lib/message-key.ts';
import type { HoldingDetail } from '@orvelle/wealth/wire/holdings.ts';
import { Button } from '../../../ui/button.tsx';
import { PriceText } from '../../freshness/freshness-dot.tsx';
import { MetaSeparator } from '../../freshness/meta-separator.tsx';
import { useWorkspaceAccess } from '../../workspace-access.tsx';

export interface DailyPriceProps {
  detail: HoldingDetail;
  onLinkPrice(): void;
  onUnlinkPrice(): void;
  onUpdateQuantity(): void;
}

export function DailyPrice({ detail, onLinkPrice, onUnlinkPrice, onUpdateQuantity }: DailyPriceProps) {
  const t = useTranslations();
  const { readOnly } = useWorkspaceAccess();
  const { instrument, livePriced, unpriced, freshness, today, unit } = detail;
  if (!instrument) return <PriceButton labelKey="wealth.holding.link_price" onPress={onLinkPrice} />;

  const state = linkedPriceState(instrument, livePriced);
  const line = feedPriceLine({ livePriced, unpriced, lastPricedOn: freshness.lastPricedOn });
  const isAmount = unit === MONEY_UNIT;
  const needsUnits = state === 'NEEDS_UNITS' && !isAmount;
  return (
    <>
      <span>
        {instrument.name}
        <span className="font-normal text-muted-foreground">
          <MetaSeparator />
          {state === 'PRICED_DAILY' && line ? (
            <PriceText line={line} form="fact" today={today} />
          ) : (
            t(`wealth.holding.price_${isAmount ? 'of_amount' : needsUnits ? 'needs_units' : 'manual'}`)
          )}
        </span>
      </span>
      {!readOnly && needsUnits && (
        <PriceButton labelKey="wealth.holding.record_quantity" onPress={onUpdateQuantity} />
      )}
      {!readOnly && <PriceButton labelKey="wealth.holding.unlink_price" onPress={onUnlinkPrice} />}
    </>
  );
}

function PriceButton({ labelKey, onPress }: { labelKey: MessageKey; onPress(): void }) {
  const t = useTranslations();
  return (
    <Button variant="outline" size="xs" className="my-1" onClick={() => onPress()}>
      {t(labelKey)}
    </Button>
  );
}
