import { messageAt } from '@orvelle/i18n/lib/catalogues.ts';
import shared from '@orvelle/i18n/translations/en/shared.json' with { type: 'json' };
import { BANK_LANDING_ERRORS, bankLandingErrorKey } from '@orvelle/wealth/banks/landing.ts';
import { OWN_APP_REFUSALS, ownAppRefusal } from '@orvelle/wealth/banks/refusals.ts';
import {
  EVIDENCE_KINDS,
  LEDGER_EVENT_KINDS,
  LIQUIDITY_BUCKETS,
  POSITION_UNITS,
} from '@orvelle/wealth/vocab/record.ts';
import { SUPERCLASSES } from '@orvelle/wealth/vocab/superclasses.ts';
import { expect, it } from 'vitest';
import { factLabel, factLabelKey, TRANSLATED_FACT_KEYS } from './fact-label.ts';
import { FEED_PRICE_KEYS } from './instruments.ts';
import {
  absentReasonKey,
  activityLabelKey,
  CHANGE_RANGES,
  changeRangeLabelKey,
  evidenceLabelKey,
  liquidityLabelKey,
  positionUnitLabels,
  superclassLabelKey,
  unitLabelKey,
  unitLabelOneKey,
} from './presentation.ts';

const t = (key: string) => messageAt(shared, key) ?? key;

it('builds no key that the catalogue lacks', () => {
  const keys = [
    ...[...SUPERCLASSES, 'OTHER' as const].map(superclassLabelKey),
    ...LIQUIDITY_BUCKETS.map(liquidityLabelKey),
    ...CHANGE_RANGES.map(changeRangeLabelKey),
    ...EVIDENCE_KINDS.map(evidenceLabelKey),
    ...LEDGER_EVENT_KINDS.map((kind) => activityLabelKey(kind)),
    ...POSITION_UNITS.flatMap((unit) => [unitLabelKey(unit), unitLabelOneKey(unit)]),
    ...[...TRANSLATED_FACT_KEYS].map(factLabelKey),
    ...Object.values(FEED_PRICE_KEYS).flatMap((form) => Object.values(form)),
    ...BANK_LANDING_ERRORS.map(bankLandingErrorKey),
    ...OWN_APP_REFUSALS.map((reason) => ownAppRefusal({ details: { reason } })!.key),
  ];
  expect(keys.filter((key) => t(key) === key)).toEqual([]);
});

it.each([
  [t(activityLabelKey('RATE')), 'Expected return set'],
  [t(activityLabelKey('RATE', 'LIABILITY')), 'Interest rate set'],
  [t(absentReasonKey('Broker')), 'Not in your {account} statement of {date}'],
  [t(absentReasonKey('   ')), 'Not in your statement of {date}'],
  [positionUnitLabels(t).one.SHARE, 'share'],
  [factLabel('area_sqm', t), 'Area (m²)'],
  [factLabel('lot_size', t), 'Lot size'],
  [factLabel('isin'), 'Isin'],
])('words label %#', (text, expected) => {
  expect(text).toBe(expected);
});
