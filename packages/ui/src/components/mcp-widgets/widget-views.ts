import type { WidgetViewId } from '@orvelle/app-core/api/widget-routes.ts';
import { type ComponentType, useEffect, useState } from 'react';
import type { WidgetProps } from './wording.ts';

export type WidgetView = ComponentType<WidgetProps>;
export type WidgetViewLoader = () => Promise<WidgetView>;

/** Each widget is a chunk of its own. */
export const WIDGET_VIEW_LOADERS = {
  organization: async () => (await import('./organization/organization-widget.tsx')).OrganizationWidget,
  'net-worth': async () => (await import('./net-worth/net-worth-widget.tsx')).NetWorthWidget,
  'change-preview': async () =>
    (await import('./change-preview/change-preview-widget.tsx')).ChangePreviewWidget,
  'needs-update': async () => (await import('./needs-update/needs-update-widget.tsx')).NeedsUpdateWidget,
  spending: async () => (await import('./spending/spending-widget.tsx')).SpendingWidget,
  holding: async () => (await import('./holding/holding-widget.tsx')).HoldingWidget,
  invitations: async () => (await import('./invitations/invitations-widget.tsx')).InvitationsWidget,
} satisfies Record<WidgetViewId, WidgetViewLoader>;

export const isWidgetViewId = (id: string | null): id is WidgetViewId =>
  id !== null && Object.hasOwn(WIDGET_VIEW_LOADERS, id);

const loadedViews = new Map<WidgetViewLoader, WidgetView>();

/** Null while the widget's code loads. If loading fails it stays null, and a later mount tries again. */
export function useWidgetView(loader: WidgetViewLoader): WidgetView | null {
  const [, redraw] = useState<{ view: WidgetView }>();
  const loaded = loadedViews.get(loader) ?? null;
  useEffect(() => {
    if (loaded) return;
    loader().then(
      (view) => {
        loadedViews.set(loader, view);
        redraw({ view });
      },
      () => {},
    );
  }, [loader, loaded]);
  return loaded;
}
