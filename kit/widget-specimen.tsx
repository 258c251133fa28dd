import type { WidgetViewId } from '@orvelle/app-core/api/widget-routes.ts';
import type { McpAppView } from '@orvelle/app-core/mcp-app/view.ts';
import { ChangePreviewWidget } from '@orvelle/ui/components/mcp-widgets/change-preview/change-preview-widget.tsx';
import { HoldingWidget } from '@orvelle/ui/components/mcp-widgets/holding/holding-widget.tsx';
import { InvitationsWidget } from '@orvelle/ui/components/mcp-widgets/invitations/invitations-widget.tsx';
import { NeedsUpdateWidget } from '@orvelle/ui/components/mcp-widgets/needs-update/needs-update-widget.tsx';
import { NetWorthWidget } from '@orvelle/ui/components/mcp-widgets/net-worth/net-worth-widget.tsx';
import { OrganizationWidget } from '@orvelle/ui/components/mcp-widgets/organization/organization-widget.tsx';
import { SpendingWidget } from '@orvelle/ui/components/mcp-widgets/spending/spending-widget.tsx';
import { t } from '@orvelle/ui/components/mcp-widgets/test-answers.ts';
import type { WidgetView } from '@orvelle/ui/components/mcp-widgets/widget-views.ts';

const VIEWS: Record<WidgetViewId, WidgetView> = {
  'change-preview': ChangePreviewWidget,
  holding: HoldingWidget,
  invitations: InvitationsWidget,
  'needs-update': NeedsUpdateWidget,
  'net-worth': NetWorthWidget,
  organization: OrganizationWidget,
  spending: SpendingWidget,
};

export const WIDGET_IDS = Object.keys(VIEWS) as WidgetViewId[];

export function Widget({ id, view }: { id: WidgetViewId; view: McpAppView }) {
  const View = VIEWS[id];
  return <View view={view} t={t} />;
}
