/** The keys that have a written label. A translator can't be asked: it reports a missing message as an error. */
export const TRANSLATED_FACT_KEYS: ReadonlySet<string> = new Set([
  'isin',
  'vin',
  'iban',
  'apr',
  'figi',
  'ltv',
  'mrr',
  'ter',
  'url',
  'ownership_pct',
  'cost_basis',
  'called_pct',
  'share_pct',
  'vested_pct',
  'box_and_papers',
  'area_sqm',
  'area_ha',
  'carat',
  'value',
  'acquired',
  'acquired_on',
  'quantity',
]);

export const factLabelKey = (key: string) => `wealth.fact_label.${key}`;

/** The label beside a fact's value: the written one, else "lot_size" as "Lot size". */
export function factLabel(key: string, translate?: (messageKey: string) => string): string {
  if (translate && TRANSLATED_FACT_KEYS.has(key)) return translate(factLabelKey(key));
  return key.replaceAll('_', ' ').replace(/^./u, (first) => first.toUpperCase());
}
