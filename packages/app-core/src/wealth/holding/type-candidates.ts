import { CURATED_TYPES } from '@orvelle/wealth/catalog/catalog.ts';
import type { CuratedType } from '@orvelle/wealth/catalog/curated-type.ts';
import { typeAnswersTo } from '@orvelle/wealth/match/type-answers-to.ts';
import type { Side } from '@orvelle/wealth/vocab/record.ts';
import { MAX_TYPE_ROWS } from '../manual-holding.ts';

/** The types that a holding can be moved to: an asset stays an asset, and a debt a debt. */
export const typeCandidates = (side: Side, currentSlug: string, search: string): CuratedType[] =>
  CURATED_TYPES.filter(
    (type) => type.side === side && type.slug !== currentSlug && typeAnswersTo(type, search),
  ).slice(0, MAX_TYPE_ROWS);
