import type { WidgetViewId } from '@orvelle/app-core/api/widget-routes.ts';

/** The widget that draws a tool's answer, in the application's chat and in outside assistants. */
export const WIDGET_LINKS: ReadonlyMap<string, WidgetViewId> = new Map(
  Object.entries<WidgetViewId>({
    list_organization_members: 'organization',
    wealth_portfolio: 'net-worth',
    wealth_history: 'net-worth',
    wealth_record: 'change-preview',
    wealth_upsert: 'change-preview',
    wealth_incomplete: 'needs-update',
    wealth_spending: 'spending',
    wealth_get: 'holding',
    list_received_invitations: 'invitations',
  }),
);
