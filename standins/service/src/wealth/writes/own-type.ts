import { typeSlug } from '@orvelle/wealth/catalog/intake-facts.ts';
import { isInvestmentSuperclass, SUPERCLASS_INFO } from '@orvelle/wealth/vocab/superclasses.ts';
import type { ChosenType, OwnTypeCreate } from '@orvelle/wealth/wire/holding-types.ts';
import type { Book } from '../ledger/book.ts';

/** The type the workspace already has under this label and class, or a new one, valued by hand. */
export function ownTypeFor({ ownTypes }: Book, { label, superclass }: OwnTypeCreate): ChosenType {
  const existing = ownTypes.find(
    (type) => type.superclass === superclass && type.label.toLowerCase() === label.toLowerCase(),
  );
  if (existing) return existing;
  const isBalance =
    SUPERCLASS_INFO[superclass].side === 'LIABILITY' ||
    isInvestmentSuperclass(superclass) ||
    ['CASH', 'INSURANCE'].includes(superclass);
  return {
    slug: typeSlug(`own ${ownTypes.length + 1} ${label}`),
    label,
    superclass,
    unit: isBalance ? 'CUR' : 'ITEM',
    isFungible: false,
    valuationModes: ['MANUAL'],
  };
}
