import type { AccountsAnswer, WealthAccount } from '@orvelle/wealth/wire/accounts.ts';
import type {
  IncompleteAnswer,
  NetWorthSeries,
  PortfolioSummary,
  RecentAnswer,
  SeriesQuery,
} from '@orvelle/wealth/wire/dashboard.ts';
import type { ChosenType, OwnTypeCreate, OwnTypesAnswer } from '@orvelle/wealth/wire/holding-types.ts';
import type {
  HoldingConfirmRequest,
  HoldingCreateAnswer,
  HoldingCurrencyRequest,
  HoldingEventAnswer,
  HoldingEventRequest,
  HoldingPatch,
  HoldingPatchAnswer,
  HoldingSellAnswer,
  HoldingSellRequest,
  KeyedRequest,
  ManualHoldingCreate,
} from '@orvelle/wealth/wire/holding-writes.ts';
import type {
  HoldingDetail,
  HoldingListPage,
  HoldingListQuery,
  HoldingSearchAnswer,
} from '@orvelle/wealth/wire/holdings.ts';
import type { InvestmentsQuery, InvestmentsSummary } from '@orvelle/wealth/wire/investments.ts';
import type { MembersAnswer, PartyCreate } from '@orvelle/wealth/wire/owners.ts';
import type {
  WealthExportRequest,
  WealthSettings,
  WealthSettingsPatch,
} from '@orvelle/wealth/wire/settings.ts';

export interface WealthRoutes {
  '/wealth/settings': {
    get: { answer: WealthSettings };
    patch: { json: WealthSettingsPatch; answer: WealthSettings };
  };

  '/wealth/portfolio': { get: { answer: PortfolioSummary } };
  '/wealth/series': { get: { query: SeriesQuery; answer: NetWorthSeries } };
  '/wealth/incomplete': { get: { query: { limit: string }; answer: IncompleteAnswer } };
  '/wealth/recent': { get: { query: { limit: string }; answer: RecentAnswer } };
  '/wealth/investments': { get: { query: InvestmentsQuery; answer: InvestmentsSummary } };

  '/wealth/holdings': {
    get: { query: HoldingListQuery; answer: HoldingListPage };
    post: { json: ManualHoldingCreate; answer: HoldingCreateAnswer };
  };
  '/wealth/holdings/:id': {
    get: { answer: HoldingDetail };
    patch: { json: HoldingPatch; answer: HoldingPatchAnswer };
  };
  '/wealth/holdings/:id/archive': { post: { json: KeyedRequest } };
  '/wealth/holdings/:id/restore': { post: { json: KeyedRequest } };
  '/wealth/holdings/:id/confirm': { post: { json: HoldingConfirmRequest } };
  '/wealth/holdings/:id/currency': { post: { json: HoldingCurrencyRequest } };
  '/wealth/holdings/:id/events': { post: { json: HoldingEventRequest; answer: HoldingEventAnswer } };
  '/wealth/holdings/:id/sell': { post: { json: HoldingSellRequest; answer: HoldingSellAnswer } };
  '/wealth/undo/:receiptId': { post: { json: KeyedRequest } };

  '/wealth/types': {
    get: { answer: OwnTypesAnswer };
    post: { json: OwnTypeCreate; answer: ChosenType };
  };
  '/wealth/search': { get: { query: { q: string }; answer: HoldingSearchAnswer } };

  '/wealth/members': { get: { answer: MembersAnswer } };
  '/wealth/parties': { post: { json: PartyCreate } };

  '/wealth/accounts': { get: { answer: AccountsAnswer } };
  '/wealth/accounts/:id': {
    patch: { json: { updateEveryDays: number | null }; answer: { account: WealthAccount } };
  };

  /** The answer is a file, named in `content-disposition`. */
  '/wealth/export': { get: { query: WealthExportRequest } };
}
