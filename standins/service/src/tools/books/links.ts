import { routes } from '@orvelle/config/routes.ts';
import { wealthConfig } from '@orvelle/config/wealth.ts';
import { readingTool } from '../tool.ts';
import { holdingFields } from './fields.ts';
import { holdingNamed } from './find.ts';

/** Each of these addresses also answers in a browser: see `mcp/app-pages.ts`. */
export const PAGES = {
  dashboard: routes.dashboard,
  holdings: routes.holdings,
  investments: routes.investments,
  spending: routes.spending,
  ...(wealthConfig.owners && { owners: routes.owners }),
  wealth_settings: routes.settingsWealth,
  workspace_settings: routes.settingsOrganization,
  models: routes.settingsModels,
  billing: routes.settingsBilling,
};

export const holdingUrl = (origin: string, id: string) =>
  `${origin}${routes.holding}/${encodeURIComponent(id)}`;

export const wealthAppLinks = readingTool({
  name: 'wealth_app_links',
  description:
    "The addresses of the application's pages, and of one holding's page. Never make an address up.",
  input: { holding_id: holdingFields.holding_id },
  read({ origin, book }, { holding_id }) {
    const books = book();
    const ofHolding = holding_id
      ? [{ page: 'holding', url: holdingUrl(origin, holdingNamed(books, holding_id).id) }]
      : [];
    return {
      pages: [...ofHolding, ...Object.entries(PAGES).map(([page, path]) => ({ page, url: origin + path }))],
    };
  },
});
