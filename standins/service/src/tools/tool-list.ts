import { wealthSearch } from './books/holdings.ts';
import { wealthRecord } from './books/record.ts';
import { wealthPortfolio } from './books/totals.ts';
import type { ProductTool } from './tool.ts';

/** Every tool of the product, in the order in which a model meets them. A new family adds its rows here. */
export const TOOL_LIST: ProductTool[] = [wealthSearch, wealthPortfolio, wealthRecord];
