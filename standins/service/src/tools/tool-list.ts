import { BANK_TOOLS } from './bank-tools.ts';
import { wealthGuide } from './books/guide.ts';
import { wealthGet, wealthSearch } from './books/holdings.ts';
import { wealthAppLinks } from './books/links.ts';
import { wealthIncomplete, wealthStatus } from './books/needs.ts';
import { wealthRecord } from './books/record.ts';
import { wealthSettings, wealthUpdateSettings } from './books/settings.ts';
import { wealthConfirm, wealthUndo } from './books/standing.ts';
import { wealthSyncPositions } from './books/sync-positions.ts';
import { wealthHistory, wealthPortfolio } from './books/totals.ts';
import { wealthTypeCreate, wealthTypes } from './books/types.ts';
import { wealthUpsert } from './books/upsert.ts';
import { PEOPLE_TOOLS } from './people-tools.ts';
import { SKILL_TOOLS } from './skill-tools.ts';
import { SPENDING_TOOLS } from './spending-tools.ts';
import type { ProductTool } from './tool.ts';

/** Every tool of the product, in the order in which a model meets them. A new family adds its rows here. */
export const TOOL_LIST: ProductTool[] = [
  wealthStatus,
  wealthGuide,
  wealthSearch,
  wealthGet,
  wealthPortfolio,
  wealthHistory,
  wealthIncomplete,
  wealthUpsert,
  wealthRecord,
  wealthSyncPositions,
  wealthConfirm,
  wealthUndo,
  wealthTypes,
  wealthTypeCreate,
  wealthSettings,
  wealthUpdateSettings,
  wealthAppLinks,
  ...SPENDING_TOOLS,
  ...BANK_TOOLS,
  ...PEOPLE_TOOLS,
  ...SKILL_TOOLS,
];
